#include "engine/draw/LineBreaks.h"

#include "engine/base/Utf8.h"
#include "engine/draw/CharacterRange.h"

namespace engine {
namespace {

// Chinese, Japanese and Korean characters. Lines can end before and after them.
constexpr CharacterRange ideographs[] = {
    {0x2e80, 0x9fff},    // most Chinese and Japanese characters
    {0xac00, 0xd7a3},    // Korean syllables
    {0xf900, 0xfaff},    // variants of Chinese characters
    {0xff00, 0xffef},    // wide letters and narrow Japanese characters
    {0x20000, 0x3ffff},  // rare Chinese characters
};

// Punctuation that must stay on the line of the character before it, or after it
constexpr std::u32string_view closingSigns = U"!%),.:;?]}。，、！？：；）】》」』〉”’…％";
constexpr std::u32string_view openingSigns = U"([{（【《「『〈“‘";

bool isOneOf(std::u32string_view signs, char32_t character) {
    return signs.find(character) != std::u32string_view::npos;
}

}  // namespace

bool mayBreakBetween(char32_t before, char32_t after) {
    if (after == U' ') return false;  // spaces stay at the end of their line
    if (before == U' ') return true;
    const bool isBesideIdeograph = isInAnyOf(ideographs, before) || isInAnyOf(ideographs, after);
    return isBesideIdeograph && !isOneOf(closingSigns, after) && !isOneOf(openingSigns, before);
}

size_t unbrokenLength(std::string_view text) {
    std::string_view rest = text;
    char32_t last = 0;  // 0 at the start of the text
    while (!rest.empty()) {
        std::string_view afterNext = rest;
        const char32_t next = readUtf8(takeCharacter(afterNext)).front();
        if (last && mayBreakBetween(last, next)) break;
        last = next;
        rest = afterNext;
    }
    return text.size() - rest.size();
}

}  // namespace engine
