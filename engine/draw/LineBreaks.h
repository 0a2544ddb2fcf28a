#pragma once

#include <cstddef>
#include <string_view>

namespace engine {

// Whether a line may end between these two characters. That is allowed after spaces, and between characters
// of languages that do not use spaces, such as Chinese.
bool mayBreakBetween(char32_t before, char32_t after);

// Returns the length in bytes of the first part of the text that must stay on one line: a word with the
// spaces after it, or a single Chinese character.
size_t unbrokenLength(std::string_view text);

}  // namespace engine
