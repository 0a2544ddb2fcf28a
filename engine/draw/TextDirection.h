#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

// Returns the bidi level of each character: how deeply texts with different directions are nested. A
// character with an odd level is read from right to left. The result is empty if the whole text is read from
// left to right.
std::vector<int8_t> findBidiLevels(std::u32string_view text);

}  // namespace engine
