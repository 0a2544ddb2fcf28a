#pragma once

#include <string>
#include <vector>

#include "engine/draw/FontFace.h"

namespace engine {

// Divides the text of a label into lines of glyphs, and wraps lines that are too long. `DrawnText` then
// places the lines. All lengths are in points. Set the public members, then call `update`.
class TextLayout {
public:
    struct Line {
        size_t from, to;  // indices of its glyphs
        float width;      // of a wrapped line: without the spaces at its end
    };

    std::string text, font;
    float fontSize = 24;
    Size box;                // see `Label::setDimensions`
    float maxLineWidth = 0;  // for texts without a box; 0: lines are not wrapped
    float kerning = 0;       // added after each glyph
    float lineHeight = 0;    // 0: the default height of the font

    Size update();  // returns the size of the box or, without a box, of the text

    bool isEmpty() const { return !face || glyphs.empty(); }
    const std::vector<Line>& getLines() const { return lines; }
    // In each line, the glyphs are sorted from left to right.
    const ShapedGlyph& getGlyph(size_t index) const { return glyphs[index]; }
    float advance(const ShapedGlyph& glyph) const { return glyph.advance * fontSize + kerning; }
    float letterHeight() const { return (face->getAscent() + face->getDescent()) * fontSize; }
    float ascent() const { return face->getAscent() * fontSize; }
    float lineStep() const { return lineHeight > 0 ? lineHeight : letterHeight(); }

private:
    float wrapWidth() const;
    void addParagraph(std::u32string_view paragraph);
    Line findLine(size_t firstGlyph) const;
    void arrangeForDisplay(const Line&);

    FontFace* face = nullptr;  // null if the text cannot be displayed
    std::vector<ShapedGlyph> glyphs;
    std::vector<Line> lines;
};

}  // namespace engine
