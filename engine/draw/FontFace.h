#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/GlyphAtlas.h"

namespace engine {

// How a glyph is drawn. All lengths are in pixels.
struct GlyphLook {
    float emSize = 0;   // the height of the font's em square
    float outline = 0;  // if above 0, the glyph is drawn larger by this width on all sides
    bool isItalic = false, isBold = false;
    int shiftInQuarters = 0;  // how many quarters of a pixel the glyph is shifted to the right

    bool operator==(const GlyphLook&) const = default;
};

// A glyph and its position in a line of text. Lengths are in em, so multiply them by the font size to get
// points.
struct ShapedGlyph {
    class FontFace* face;
    uint32_t glyph;
    char32_t character;  // a glyph can stand for several characters; this is the first one
    float advance, x, y;
    int8_t bidiLevel = 0;  // see `findBidiLevels`
};

// A font file. It turns texts into glyphs and draws the glyphs.
//
// Every font is loaded only once, and each glyph is drawn when it is first needed. All labels share the
// pictures of the glyphs (see `GlyphAtlas`), so many labels need only one draw call, and a number can change
// in every frame without any cost.
class FontFace {
public:
    // Returns the font with this file name or, if it is missing, the default font. If both are missing,
    // reports this and returns a fallback font or null.
    static FontFace* find(const std::string& name);
    static void forgetAll();  // for tests; all labels must have been deleted

    ~FontFace();

    // Turns a text into glyphs, in reading order. Characters that this font does not contain come from
    // fallback fonts.
    std::vector<ShapedGlyph> shape(std::u32string_view text);
    // Draws the glyph if necessary. The result has no texture if there is nothing to draw, for example for a
    // space.
    const GlyphPicture& picture(uint32_t glyph, const GlyphLook& look);

    float getAscent() const { return ascent; }    // height above the baseline, in em
    float getDescent() const { return descent; }  // depth below the baseline, in em

private:
    FontFace();
    // Both return null if the font is missing or broken. `loadOnce` remembers the result.
    static FontFace* loadOnce(const std::string& name);
    static std::unique_ptr<FontFace> load(const std::string& name);
    bool contains(char32_t character) const;
    bool containsAll(std::u32string_view text) const;
    FontFace* findFaceFor(std::u32string_view word);  // null if no font contains the whole word
    // A part of a text that is turned into glyphs as a whole, because it has one font and one direction.
    struct Run {
        FontFace* face;
        size_t start, end;
        int8_t bidiLevel;
    };
    std::vector<Run> splitIntoRuns(std::u32string_view text);
    void shapeRun(std::u32string_view text, int8_t bidiLevel, std::vector<ShapedGlyph>& out);

    struct Internals;
    std::unique_ptr<Internals> internals;
    float ascent = 0, descent = 0;
};

}  // namespace engine
