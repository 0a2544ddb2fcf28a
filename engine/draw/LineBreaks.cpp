#include "engine/draw/LineBreaks.h"

#include "engine/base/Utf8.h"

namespace engine {
namespace {

// Chinese, Japanese and Korean characters. Lines can end before and after them.
bool isIdeograph(char32_t c) {
    return (c >= 0x2e80 && c <= 0x9fff) || (c >= 0xac00 && c <= 0xd7a3) || (c >= 0xf900 && c <= 0xfaff) ||
           (c >= 0xff00 && c <= 0xffef) || (c >= 0x20000 && c <= 0x3ffff);
}

// Punctuation that must stay on the line of the character before it.
bool isClosing(char32_t c) {
    return std::u32string_view(U"!%),.:;?]}。，、！？：；）】》」』〉”’…％").find(c) !=
           std::u32string_view::npos;
}

bool isOpening(char32_t c) {
    return std::u32string_view(U"([{（【《「『〈“‘").find(c) != std::u32string_view::npos;
}

}  // namespace

bool mayBreakBetween(char32_t before, char32_t after) {
    if (after == U' ') return false;  // spaces stay at the end of their line
    if (before == U' ') return true;
    return (isIdeograph(before) || isIdeograph(after)) && !isClosing(after) && !isOpening(before);
}

size_t unbrokenLength(std::string_view text) {
    std::string_view rest = text;
    char32_t last = 0;
    while (!rest.empty()) {
        const size_t length = characterLength(rest);
        const char32_t next = readUtf8(rest.substr(0, length)).front();
        if (last && mayBreakBetween(last, next)) break;
        last = next;
        rest.remove_prefix(length);
    }
    return text.size() - rest.size();
}

}  // namespace engine
