#include "engine/base/Utf8.h"

#include <hb.h>

#include <cstdint>

namespace engine {
namespace {

constexpr char32_t joiner = 0x200d;

bool isWithin(char32_t c, char32_t first, char32_t last) {
    return c >= first && c <= last;
}

hb_unicode_general_category_t kindOf(char32_t c) {
    return hb_unicode_general_category(hb_unicode_funcs_get_default(), c);
}

// Accents, skin tones and other signs that change the character before them. `joiner` combines several emoji
// into one.
bool isModifier(char32_t c) {
    if (c < 0x300) return false;
    const auto kind = kindOf(c);
    return kind == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
           kind == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK ||
           kind == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK || c == joiner || c == 0x200c ||
           isWithin(c, 0x1f3fb, 0x1f3ff) || isWithin(c, 0xe0020, 0xe007f);
}

// Whether both characters are parts of the same Korean syllable. It can consist of initial consonants, vowels
// and final consonants.
bool isSameSyllable(char32_t before, char32_t next) {
    const bool isInitialConsonant = isWithin(before, 0x1100, 0x115f);
    if (isWithin(next, 0x1160, 0x11ff))
        return isInitialConsonant || isWithin(before, 0x1160, 0x11ff) || isWithin(before, 0xac00, 0xd7a3);
    return isInitialConsonant && (isWithin(next, 0x1100, 0x115f) || isWithin(next, 0xac00, 0xd7a3));
}

}  // namespace

bool isInvisible(char32_t c) {
    const auto kind = kindOf(c);
    return kind == HB_UNICODE_GENERAL_CATEGORY_CONTROL || kind == HB_UNICODE_GENERAL_CATEGORY_FORMAT ||
           kind == HB_UNICODE_GENERAL_CATEGORY_LINE_SEPARATOR ||
           kind == HB_UNICODE_GENERAL_CATEGORY_PARAGRAPH_SEPARATOR || c == 0x34f || c == 0x2800 ||
           c == 0x3164 || c == 0xffa0 || isWithin(c, 0x115f, 0x1160);
}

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

size_t visibleLength(std::string_view text) {
    std::string_view rest = text;
    char32_t before = readUtf8(takeCharacter(rest)).front();
    if (before < U' ') return text.size() - rest.size();
    auto isFlagLetter = [](char32_t c) { return isWithin(c, 0x1f1e6, 0x1f1ff); };
    bool mayBeFlag = isFlagLetter(before);  // two of these letters make a flag
    while (!rest.empty()) {
        const size_t length = characterLength(rest);
        const char32_t next = readUtf8(rest.substr(0, length)).front();
        const bool isEmoji = next >= 0x2000 && kindOf(next) == HB_UNICODE_GENERAL_CATEGORY_OTHER_SYMBOL;
        const bool isJoined = before == joiner && isEmoji;
        const bool isFlag = mayBeFlag && isFlagLetter(next);
        if (!isModifier(next) && !isFlag && !isJoined && !isSameSyllable(before, next)) break;
        mayBeFlag = false;
        before = next;
        rest.remove_prefix(length);
    }
    return text.size() - rest.size();
}

// Java encodes characters above U+FFFF as two surrogates of three bytes each. Both start with the byte 0xED;
// the second byte tells which half it is.
std::string takeJoined(std::string& text) {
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
        if (isHighSurrogate && rest.size() == 3) break;  // the other half has not arrived yet
        if (!isHighSurrogate || !isSurrogateAt(3, lowSurrogate)) {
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

std::string_view takeVisible(std::string_view& text) {
    std::string_view character = text.substr(0, visibleLength(text));
    text.remove_prefix(character.size());
    return character;
}

int countVisible(std::string_view text) {
    int count = 0;
    for (; !text.empty(); takeVisible(text)) ++count;
    return count;
}

void dropLastVisible(std::string& text) {
    size_t last = 0;
    for (std::string_view rest = text; !rest.empty();) {
        last = text.size() - rest.size();
        takeVisible(rest);
    }
    text.resize(last);
}

std::u32string readUtf8(std::string_view text) {
    std::u32string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        const auto first = static_cast<uint8_t>(text[i++]);
        constexpr int invalid = -1;
        const int followingBytes = first < 0x80                    ? 0
                                   : first >= 0xc2 && first < 0xe0 ? 1
                                   : (first & 0xf0) == 0xe0        ? 2
                                   : first >= 0xf0 && first < 0xf5 ? 3
                                                                   : invalid;
        char32_t character = followingBytes <= 0 ? first : first & (0x3f >> followingBytes);
        int missingBytes = followingBytes;
        for (; missingBytes > 0 && i < text.size() && !beginsCharacter(text[i]); --missingBytes) {
            character = character << 6 | (static_cast<uint8_t>(text[i++]) & 0x3f);
        }
        constexpr char32_t lowest[] = {0, 0x80, 0x800, 0x10000};  // smaller numbers need fewer bytes
        const bool isSurrogate = (character & ~0x7ffu) == 0xd800;
        const bool isValid =
            missingBytes == 0 && character >= lowest[followingBytes] && character <= 0x10ffff && !isSurrogate;
        result += isValid ? character : U'\ufffd';
    }
    return result;
}

}  // namespace engine
