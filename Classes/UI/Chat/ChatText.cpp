// Breaks chat messages into lines. Widths are measured in digits: a line is 30 digits wide.

#include "UI/Chat/ChatText.h"

#include "Prelude.h"
#include "engine/base/Utf8.h"
#include "engine/draw/Label.h"

namespace {

constexpr float digitsPerLine = 30;
constexpr size_t maxCodePointBytes = 4;  // in UTF-8; a longer character consists of several code points

float measuredWidth(std::string_view character) {
    static const float digit = Label::measure("5", ChatText::font, ChatText::fontSize).width;
    return Label::measure(std::string(character), ChatText::font, ChatText::fontSize).width / digit;
}

// Estimates the width of a character. Only joined characters such as emoji are measured, because the font may
// draw one as several. If a line turns out too wide, the chat shrinks the message.
float estimatedWidth(std::string_view character) {
    static const float chineseCharacter = measuredWidth("我");
    if (character.size() == 1) return 1;
    return character.size() > maxCodePointBytes ? measuredWidth(character) : chineseCharacter;
}

// Splits joined emoji that are wider than a line.
std::string withoutLongChains(std::string_view words) {
    constexpr std::string_view joiner = "\u200d";
    std::string text;
    while (!words.empty()) {
        const std::string_view character = takeGrapheme(words);
        const size_t start = text.size();
        text += character;
        if (character.size() <= maxCodePointBytes || measuredWidth(character) <= digitsPerLine) continue;
        for (size_t at = text.find(joiner, start); at != text.npos; at = text.find(joiner, at))
            text.erase(at, joiner.size());
    }
    return text;
}

}  // namespace

// Adds a line break after each character that fills a line, even after the last one.
std::string ChatText::wrapped(std::string_view message) {
    const std::string fitting = withoutLongChains(message);
    std::string_view rest = fitting;
    std::string lines;
    float lineWidth = 0;
    while (!rest.empty()) {
        const std::string_view character = takeGrapheme(rest);
        const bool isInvalid = readUtf8(character).find(U'\uFFFD') != std::u32string::npos;
        if (isInvalid) continue;
        lines += character;
        lineWidth += estimatedWidth(character);
        if (lineWidth < digitsPerLine) continue;
        lines += '\n';
        lineWidth = 0;
    }
    return lines;
}
