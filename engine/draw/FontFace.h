#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

namespace engine {

class Texture;

// How a glyph is drawn: its size is the height of the face's em square in pixels.
struct GlyphLook {
    float pixels = 0;
    float outline = 0;  // above 0: the glyph grown by so many pixels
    int style = 0;      // italics 1, bold 2
    int shift = 0;      // quarters of a pixel to the right

    bool operator==(const GlyphLook&) const = default;
};

// A glyph's picture in one of the shared textures.
struct GlyphPicture {
    RefPtr<Texture> texture;
    Rect part;              // in pixels, from the upper left corner
    int left = 0, top = 0;  // from the pen to the picture's upper left corner
};

// One glyph of a shaped text. Lengths are parts of the em square: times the font size they are points.
struct ShapedGlyph {
    class FontFace* face;
    uint32_t glyph;
    char32_t character;  // the first one that it shows
    float advance, x, y;
    int8_t level = 0;  // odd: read from the right
};

// A typeface file. Faces are read once and never go; their glyphs are drawn when they are first needed, into
// textures that all labels share, so that many texts are one batch and a changing number costs nothing.
class FontFace {
public:
    // By file name, through the search paths. An unknown one gives the default face; null when that is
    // missing too, reported.
    static FontFace* find(const std::string& name);
    static void forget();  // all faces and glyphs: the files have changed

    ~FontFace();

    // The text as a row of glyphs, in the order of reading. What this face lacks is taken from others.
    std::vector<ShapedGlyph> shape(std::u32string_view text);
    const GlyphPicture& picture(uint32_t glyph, const GlyphLook& look);

    float getAscent() const { return ascent; }    // parts of the em square, above the line
    float getDescent() const { return descent; }  // below it

private:
    FontFace();
    static FontFace* load(const std::string& name);
    bool has(char32_t character) const;
    bool hasAll(std::u32string_view text) const;
    FontFace* faceFor(std::u32string_view word);  // null when none has all of it
    static const std::vector<FontFace*>& fallbacks();
    void shapeRun(std::u32string_view text, int8_t level, std::vector<ShapedGlyph>& out);

    struct Handles;
    std::unique_ptr<Handles> handles;
    float ascent = 0, descent = 0;
};

// Grows whenever the shared textures were started anew: pictures from before are still good for those who
// hold them.
int glyphGeneration();
void forgetGlyphs();  // memory is short: what is shown is drawn again
// A white spot of a shared texture, for lines under texts.
Vec2 whiteSpot();

}  // namespace engine
