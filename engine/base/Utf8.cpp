// Splits texts into characters and graphemes. A character is a Unicode code point and has 1 to 4 bytes. A
// grapheme is what readers see as one character. It can consist of several characters, for example a letter
// and its accents.
#include "engine/base/Utf8.h"

#include <hb.h>

#include <cstdint>

namespace engine {
namespace {

constexpr char32_t joiner = 0x200d, nonJoiner = 0x200c;

bool isWithin(char32_t c, char32_t first, char32_t last) {
    return c >= first && c <= last;
}

hb_unicode_general_category_t kindOf(char32_t c) {
    return hb_unicode_general_category(hb_unicode_funcs_get_default(), c);
}

// Accents, skin tones and other modifiers, which combine with the character before them. `joiner` combines
// several emoji into one.
bool isModifier(char32_t c) {
    if (c < 0x300) return false;
    const auto kind = kindOf(c);
    return kind == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
           kind == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK ||
           kind == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK || c == joiner || c == nonJoiner ||
           isWithin(c, 0x1f3fb, 0x1f3ff) ||  // skin tones
           isWithin(c, 0xe0020, 0xe007f);    // invisible letters in the flags of regions, such as Scotland
}

// Whether both characters are parts of the same Korean syllable. It can consist of initial consonants, vowels
// and final consonants.
bool isSameSyllable(char32_t before, char32_t next) {
    auto isInitialConsonant = [](char32_t c) { return isWithin(c, 0x1100, 0x115f); };
    auto isVowelOrFinalConsonant = [](char32_t c) { return isWithin(c, 0x1160, 0x11ff); };
    auto isWholeSyllable = [](char32_t c) { return isWithin(c, 0xac00, 0xd7a3); };
    if (isInitialConsonant(before))
        return isInitialConsonant(next) || isVowelOrFinalConsonant(next) || isWholeSyllable(next);
    return isVowelOrFinalConsonant(next) && (isVowelOrFinalConsonant(before) || isWholeSyllable(before));
}

// A flag emoji consists of two letters from this range, for example F and R for France.
bool isFlagLetter(char32_t c) {
    return isWithin(c, 0x1f1e6, 0x1f1ff);
}

// Whether readers see `next` as a part of the character before it. Pairs of flag letters are not checked
// here.
bool extendsGrapheme(char32_t before, char32_t next) {
    constexpr char32_t endOfAlphabets = 0x2000;   // emoji that can be joined are above
    constexpr char32_t horizontalArrow = 0x2194;  // a mathematical symbol, but also a part of an emoji
    const bool isOtherSymbol =
        next >= endOfAlphabets && kindOf(next) == HB_UNICODE_GENERAL_CATEGORY_OTHER_SYMBOL;
    const bool isEmoji = isOtherSymbol || next == horizontalArrow;
    const bool isJoinedEmoji = before == joiner && isEmoji;
    return isModifier(next) || isJoinedEmoji || isSameSyllable(before, next);
}

// Returns how many bytes follow the first byte of a character. -1 if no character starts with this byte.
int countFollowingBytes(uint8_t first) {
    if (first < 0x80) return 0;
    if (first >= 0xc2 && first <= 0xdf) return 1;
    if (first >= 0xe0 && first <= 0xef) return 2;
    if (first >= 0xf0 && first <= 0xf4) return 3;
    return -1;
}

// Removes the first character and returns its code point, or U+FFFD if the bytes are invalid.
char32_t takeCodePoint(std::string_view& text) {
    constexpr char32_t invalid = 0xfffd;
    const auto first = static_cast<uint8_t>(text.front());
    text.remove_prefix(1);
    const int followingBytes = countFollowingBytes(first);
    if (followingBytes < 0) return invalid;
    char32_t character = first & (0x7f >> followingBytes);  // without the bits that give the length
    for (int i = 0; i < followingBytes; ++i) {
        const bool isIncomplete = text.empty() || beginsCharacter(text.front());
        if (isIncomplete) return invalid;
        character = character << 6 | (static_cast<uint8_t>(text.front()) & 0x3f);
        text.remove_prefix(1);
    }
    constexpr char32_t lowest[] = {0, 0x80, 0x800, 0x10000};  // smaller numbers need fewer bytes
    const bool isOverlong = character < lowest[followingBytes];
    const bool isSurrogate = isWithin(character, 0xd800, 0xdfff);
    return isOverlong || isSurrogate || character > 0x10ffff ? invalid : character;
}

char32_t codePointOf(std::string_view character) {
    return takeCodePoint(character);
}

}  // namespace

size_t characterLength(std::string_view text) {
    size_t end = 1;
    while (end < text.size() && !beginsCharacter(text[end])) ++end;
    return end;
}

std::string_view takeCharacter(std::string_view& text) {
    std::string_view character = text.substr(0, characterLength(text));
    text.remove_prefix(character.size());
    return character;
}

std::u32string readUtf8(std::string_view text) {
    std::u32string result;
    result.reserve(text.size());
    while (!text.empty()) result += takeCodePoint(text);
    return result;
}

// Java encodes characters above U+FFFF as two surrogates of three bytes each. Both start with the byte 0xED.
// The second byte tells whether it is the high surrogate, which comes first, or the low one.
std::string takeJavaText(std::string& text) {
    constexpr uint8_t highSurrogate = 0xa0, lowSurrogate = 0xb0;
    std::string joined;
    std::string_view rest = text;
    auto isSurrogateAt = [&](size_t at, uint8_t kind) {
        return rest.size() >= at + 3 && rest[at] == '\xed' &&
               (static_cast<uint8_t>(rest[at + 1]) & 0xf0) == kind;
    };
    auto bitsAt = [&](size_t at) { return (rest[at + 1] & 0x0f) << 6 | (rest[at + 2] & 0x3f); };
    while (!rest.empty()) {
        const bool isHighSurrogate = isSurrogateAt(0, highSurrogate);
        if (isHighSurrogate && rest.size() == 3) break;  // stays in `text` until the low surrogate arrives
        const bool isPair = isHighSurrogate && isSurrogateAt(3, lowSurrogate);
        if (!isPair) {
            joined += takeCharacter(rest);
            continue;
        }
        const int character = 0x10000 + (bitsAt(0) << 10 | bitsAt(3));
        joined += static_cast<char>(0xf0 | character >> 18);
        for (int shift : {12, 6, 0}) joined += static_cast<char>(0x80 | (character >> shift & 0x3f));
        rest.remove_prefix(6);
    }
    text = std::string(rest);
    return joined;
}

// --- Graphemes. Spaces and line breaks count, too.

size_t graphemeLength(std::string_view text) {
    if (text.empty()) return 0;
    std::string_view rest = text;
    char32_t before = codePointOf(takeCharacter(rest));
    if (before < U' ') return text.size() - rest.size();  // control characters never have accents
    bool mayBeFlag = isFlagLetter(before);
    while (!rest.empty()) {
        std::string_view afterNext = rest;
        const char32_t next = codePointOf(takeCharacter(afterNext));
        const bool isFlag = mayBeFlag && isFlagLetter(next);
        if (!isFlag && !extendsGrapheme(before, next)) break;
        mayBeFlag = false;  // a flag has two letters, so a third one starts the next flag
        before = next;
        rest = afterNext;
    }
    return text.size() - rest.size();
}

std::string_view takeGrapheme(std::string_view& text) {
    std::string_view grapheme = text.substr(0, graphemeLength(text));
    text.remove_prefix(grapheme.size());
    return grapheme;
}

int countGraphemes(std::string_view text) {
    int count = 0;
    for (; !text.empty(); takeGrapheme(text)) ++count;
    return count;
}

void dropLastGrapheme(std::string& text) {
    size_t last = 0;
    for (std::string_view rest = text; !rest.empty();) {
        last = text.size() - rest.size();
        takeGrapheme(rest);
    }
    text.resize(last);
}

// --- Invisible characters

// Also true for `joiner`, which combines several emoji into one. To check a grapheme, check its first
// character.
bool isInvisible(char32_t c) {
    switch (kindOf(c)) {
        case HB_UNICODE_GENERAL_CATEGORY_CONTROL:
        case HB_UNICODE_GENERAL_CATEGORY_FORMAT:
        case HB_UNICODE_GENERAL_CATEGORY_LINE_SEPARATOR:
        case HB_UNICODE_GENERAL_CATEGORY_PARAGRAPH_SEPARATOR: return true;
        default: break;
    }
    const bool isGraphemeJoiner = c == 0x34f;
    const bool isEmptyBraille = c == 0x2800;
    const bool isKoreanFiller = isWithin(c, 0x115f, 0x1160) || c == 0x3164 || c == 0xffa0;
    return isGraphemeJoiner || isEmptyBraille || isKoreanFiller;
}

}  // namespace engine
