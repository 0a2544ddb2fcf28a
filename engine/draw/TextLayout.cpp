// Divides a text into lines: first it is turned into glyphs, then long lines are wrapped, and finally the
// glyphs of each line are brought into the order in which they are displayed.
#include "engine/draw/TextLayout.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "engine/base/Utf8.h"
#include "engine/draw/LineBreaks.h"

namespace engine {
namespace {

// Text with a larger size is not drawn, because that must be a mistake.
constexpr float maxFontSize = 4000;  // points
// A text must fit into a box of exactly the measured width, in spite of rounding errors.
constexpr float widthTolerance = 0.01f;  // points

// Control characters are not displayed, and skin tones are not needed, because emoji have the colour of the
// text.
bool isIgnored(char32_t character) {
    const bool isSkinTone = character >= 0x1f3fb && character <= 0x1f3ff;
    const bool isControlCharacter = character < U' ' && character != U'\n';
    return isSkinTone || isControlCharacter;
}

}  // namespace

Size TextLayout::update() {
    lines.clear();
    glyphs.clear();
    face = FontFace::find(font);
    if (!face || !(fontSize > 0 && fontSize < maxFontSize)) return box;

    std::u32string characters = readUtf8(text);
    std::ranges::replace(characters, U'\t', U' ');
    std::erase_if(characters, isIgnored);
    characters += U'\n';  // so that every paragraph ends with a line break
    for (std::u32string_view rest = characters; !rest.empty();) {
        const size_t end = rest.find(U'\n');
        addParagraph(rest.substr(0, end));
        rest.remove_prefix(end + 1);
    }

    float width = 0;
    for (const Line& line : lines) {
        arrangeForDisplay(line);
        width = std::max(width, line.width);
    }
    // In a box, an empty text is as tall as one line. Otherwise, it has no size.
    const bool hasNoSize = text.empty() && box.width <= 0;
    const float height = hasNoSize ? 0 : lineStep() * float(lines.size());
    // If the width or the height of the box is 0, the text determines it.
    return {box.width > 0 ? box.width : width, box.height > 0 ? box.height : height};
}

float TextLayout::wrapWidth() const {
    if (box.width > 0) return box.width;
    return maxLineWidth > 0 ? maxLineWidth : std::numeric_limits<float>::infinity();
}

void TextLayout::addParagraph(std::u32string_view paragraph) {
    size_t firstGlyph = glyphs.size();
    const auto shaped = face->shape(paragraph);
    glyphs.insert(glyphs.end(), shaped.begin(), shaped.end());
    do {  // an empty paragraph also has a line
        lines.push_back(findLine(firstGlyph));
        firstGlyph = lines.back().to;
    } while (firstGlyph < glyphs.size());
}

// Returns the longest line that starts with this glyph and fits into `wrapWidth`. The width of a wrapped line
// does not include the spaces at its end. At the end of a paragraph it does, because text fields show the
// caret after them.
TextLayout::Line TextLayout::findLine(size_t firstGlyph) const {
    const float maxWidth = wrapWidth();
    std::optional<Line> upToBreak;  // ends at the last place where the line can be wrapped
    float width = 0, widthWithoutSpaces = 0;
    for (size_t i = firstGlyph; i < glyphs.size(); ++i) {
        const ShapedGlyph& glyph = glyphs[i];
        const bool isFirst = i == firstGlyph;  // is never wrapped, so each line has at least one glyph
        if (!isFirst && mayBreakBetween(glyphs[i - 1].character, glyph.character))
            upToBreak = {firstGlyph, i, widthWithoutSpaces};
        const float newWidth = width + advance(glyph);
        const bool isSpace = glyph.character == U' ';
        const bool isTooLong = newWidth > maxWidth + widthTolerance;
        const bool isWrapped = isTooLong && !isSpace && !isFirst;
        if (isWrapped) {
            const Line upToHere{firstGlyph, i, widthWithoutSpaces};
            return upToBreak.value_or(upToHere);  // without a place to break, a word is split
        }
        width = newWidth;
        if (!isSpace) widthWithoutSpaces = width;
    }
    // If the spaces at the end do not fit, the caret stays at the edge.
    return {firstGlyph, glyphs.size(), std::min(width, maxWidth)};
}

// Rearranges a line's glyphs from reading order to display order (left to right). Texts with a higher bidi
// level are nested inside others, so they are reversed first. Spaces at the end of the line stay there.
void TextLayout::arrangeForDisplay(const Line& line) {
    const auto begin = glyphs.begin() + static_cast<std::ptrdiff_t>(line.from);
    auto end = glyphs.begin() + static_cast<std::ptrdiff_t>(line.to);
    while (end != begin && end[-1].character == U' ') --end;
    int highestLevel = 0;
    for (auto glyph = begin; glyph != end; ++glyph)
        highestLevel = std::max<int>(highestLevel, glyph->bidiLevel);
    for (int level = highestLevel; level > 0; --level) {
        auto isNested = [level](const ShapedGlyph& glyph) { return glyph.bidiLevel >= level; };
        for (auto from = begin; from != end;) {
            from = std::find_if(from, end, isNested);
            const auto to = std::find_if_not(from, end, isNested);
            std::reverse(from, to);
            from = to;
        }
    }
}

}  // namespace engine
