#pragma once

#include <string>
#include <string_view>

namespace engine {

// Texts are UTF-8 everywhere: a character is one byte that begins it, and up to three that follow.
inline bool beginsCharacter(char byte) {
    return (static_cast<unsigned char>(byte) & 0xC0) != 0x80;
}

size_t characterLength(std::string_view text);  // bytes of its first character; the text is not empty
std::string_view takeCharacter(std::string_view& text);  // off its front
std::u32string readUtf8(std::string_view text);          // broken bytes become U+FFFD

// Java gives the newer characters as two halves of three bytes each. Takes them off as whole characters, with
// all else; a first half at the end waits for the other.
std::string takeJoined(std::string& text);

// What a person sees as one character may be many: a letter with its accents, a flag, a family of emoji.
size_t visibleLength(std::string_view text);           // bytes of its first visible character
std::string_view takeVisible(std::string_view& text);  // off its front
int countVisible(std::string_view text);
// Has no picture of its own, or turns the direction of reading; no text that a player types begins with it.
bool isInvisible(char32_t character);
void dropLastVisible(std::string& text);  // what the backspace key does

}  // namespace engine
