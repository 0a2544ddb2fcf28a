#pragma once

#include <string>
#include <string_view>

namespace engine {

// All strings are UTF-8: a character has a first byte and up to three continuation bytes.
inline bool beginsCharacter(char byte) {
    return (static_cast<unsigned char>(byte) & 0xC0) != 0x80;
}

// The length of the first character, in bytes. The text must not be empty.
size_t characterLength(std::string_view text);
std::string_view takeCharacter(std::string_view& text);  // removes and returns the first character
std::u32string readUtf8(std::string_view text);          // invalid bytes become U+FFFD

// Converts a text from Java to valid UTF-8 and empties `text`. Java encodes emoji and other characters above
// U+FFFF as two surrogates, which this function joins. A first surrogate at the end of the text stays in
// `text` until the second one arrives.
std::string takeJavaText(std::string& text);

// A grapheme is what readers see as one character. It may consist of several characters: a letter with
// accents, a flag, a family of emoji.
size_t graphemeLength(std::string_view text);           // in bytes, of the first grapheme
std::string_view takeGrapheme(std::string_view& text);  // removes and returns the first grapheme
int countGraphemes(std::string_view text);
// True for characters that show nothing or change the reading direction. A player's text cannot begin with
// them.
bool isInvisible(char32_t character);
void dropLastGrapheme(std::string& text);  // as the backspace key does

}  // namespace engine
