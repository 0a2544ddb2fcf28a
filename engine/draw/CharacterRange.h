#pragma once

#include <algorithm>
#include <span>

namespace engine {

// A range of characters, including both ends.
struct CharacterRange {
    char32_t first, last;

    constexpr bool contains(char32_t character) const { return character >= first && character <= last; }
};

constexpr bool isInAnyOf(std::span<const CharacterRange> ranges, char32_t character) {
    return std::ranges::any_of(ranges, [=](CharacterRange range) { return range.contains(character); });
}

}  // namespace engine
