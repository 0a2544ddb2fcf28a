// Decides where a line of text can be wrapped: after spaces, and between East Asian characters.
#include "engine/draw/LineBreaks.h"

#include "engine/base/Utf8.h"
#include "engine/draw/CharacterRange.h"

namespace engine {
namespace {

// Chinese, Japanese and Korean characters. Lines can end before and after them.
constexpr CharacterRange eastAsian[] = {
    {0x2e80, 0x9fff},    // most Chinese and Japanese characters
    {0xac00, 0xd7a3},    // Korean syllables
    {0xf900, 0xfaff},    // variants of Chinese characters
    {0xff00, 0xffef},    // full-width letters and half-width Japanese characters
    {0x20000, 0x3ffff},  // rare Chinese characters
};

// Closing punctuation must stay on the same line as the previous character, opening punctuation on the same
// line as the next one.
constexpr std::u32string_view closingPunctuation = U"!%),.:;?]}。，、！？：；）】》」』〉”’…％";
constexpr std::u32string_view openingPunctuation = U"([{（【《「『〈“‘";

bool isClosing(char32_t character) {
    return closingPunctuation.find(character) != std::u32string_view::npos;
}

bool isOpening(char32_t character) {
    return openingPunctuation.find(character) != std::u32string_view::npos;
}

}  // namespace

bool mayBreakBetween(char32_t before, char32_t after) {
    if (after == U' ') return false;  // spaces stay at the end of their line
    if (before == U' ') return true;
    const bool isBesideEastAsian = isInAnyOf(eastAsian, before) || isInAnyOf(eastAsian, after);
    return isBesideEastAsian && !isClosing(after) && !isOpening(before);
}

size_t unbrokenLength(std::string_view text) {
    std::string_view rest = text;
    char32_t last = 0;  // 0 at the start of the text
    while (!rest.empty()) {
        std::string_view afterNext = rest;
        const std::string_view character = takeCharacter(afterNext);
        const char32_t next = readUtf8(character).front();
        if (last && mayBreakBetween(last, next)) break;
        last = next;
        rest = afterNext;
    }
    return text.size() - rest.size();
}

}  // namespace engine
