#pragma once

#include <cstddef>
#include <string_view>

namespace engine {

// Whether a line may end between these two: behind blanks, and between characters of scripts without any.
bool mayBreakBetween(char32_t before, char32_t after);

// How many bytes of the text stay together on one line: a word with the blanks behind it, or one character.
size_t unbrokenLength(std::string_view text);

}  // namespace engine
