// Finds out which parts of a text are written from right to left.
#include "engine/draw/TextDirection.h"

#include <fribidi.h>

#include "engine/draw/CharacterRange.h"

namespace engine {
namespace {

constexpr CharacterRange rightToLeftScripts[] = {
    {0x0590, 0x08ff},    // Hebrew, Arabic and others
    {0xfb1d, 0xfdff},    // forms of Hebrew and Arabic letters
    {0xfe70, 0xfefc},    // more forms of Arabic letters
    {0x10800, 0x10fff},  // writing systems that are no longer in use
    {0x1e800, 0x1efff},  // African scripts and Arabic symbols
};

}  // namespace

std::vector<int8_t> findBidiLevels(std::u32string_view text) {
    const bool isLeftToRight =
        std::ranges::none_of(text, [](char32_t c) { return isInAnyOf(rightToLeftScripts, c); });
    if (isLeftToRight) return {};
    const auto length = static_cast<FriBidiStrIndex>(text.size());
    std::vector<FriBidiCharType> types(text.size());
    std::vector<FriBidiBracketType> brackets(text.size());
    std::vector<FriBidiLevel> levels(text.size());
    const auto* characters = reinterpret_cast<const FriBidiChar*>(text.data());
    fribidi_get_bidi_types(characters, length, types.data());
    fribidi_get_bracket_types(characters, length, types.data(), brackets.data());
    FriBidiParType direction = FRIBIDI_PAR_ON;  // the first letter determines the direction of the text
    const bool hasLevels =
        fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction, levels.data());
    if (!hasLevels) return {};
    return {levels.begin(), levels.end()};
}

}  // namespace engine
