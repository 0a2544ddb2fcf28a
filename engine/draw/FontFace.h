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

// How a glyph is drawn. All lengths are in pixels.
struct GlyphLook {
    float emSize = 0;   // the height of the font's em square
    float outline = 0;  // if above 0, the glyph is drawn larger by this width on all sides
    bool isItalic = false, isBold = false;
    int shiftInQuarters = 0;  // how many quarters of a pixel the glyph is shifted to the right

    bool operator==(const GlyphLook&) const = default;
};

// The picture of a glyph. Many glyphs share a texture.
struct GlyphPicture {
    RefPtr<Texture> texture;
    Rect part;              // of the texture, in pixels from the upper left corner
    int left = 0, top = 0;  // distance from the pen position to the upper left corner of the picture
};

// A glyph and its position in a line of text. Lengths are in em, so multiply them by the font size to get
// points.
struct ShapedGlyph {
    class FontFace* face;
    uint32_t glyph;
    char32_t character;  // a glyph can stand for several characters; this is the first one
    float advance, x, y;
    int8_t bidiLevel = 0;  // nesting of texts with different directions; right-to-left if it is odd
};

// A font file. It turns texts into glyphs and draws the glyphs.
//
// Every font is loaded only once. Each glyph is drawn when it is first needed. All labels share the textures
// with the glyphs, so that many labels need only one draw call, and a number can change in every frame
// without any cost.
class FontFace {
public:
    // Finds a font by its file name. If there is no such file, returns the default font. If that is missing,
    // too, this is reported, and the result is a fallback font or null.
    static FontFace* find(const std::string& name);
    static void forgetAll();  // must be called after font files have changed

    ~FontFace();

    // Turns a text into glyphs, in reading order. Characters that this font does not contain come from
    // fallback fonts.
    std::vector<ShapedGlyph> shape(std::u32string_view text);
    const GlyphPicture& picture(uint32_t glyph, const GlyphLook& look);

    float getAscent() const { return ascent; }    // height above the baseline, in em
    float getDescent() const { return descent; }  // depth below the baseline, in em

private:
    FontFace();
    static FontFace* load(const std::string& name);
    bool contains(char32_t character) const;
    bool containsAll(std::u32string_view text) const;
    FontFace* findFaceFor(std::u32string_view word);  // null if no font contains the whole word
    static const std::vector<FontFace*>& fallbacks();
    void shapeRun(std::u32string_view text, int8_t bidiLevel, std::vector<ShapedGlyph>& out);

    struct Handles;
    std::unique_ptr<Handles> handles;
    float ascent = 0, descent = 0;
};

// Changes whenever the shared textures are emptied. Labels then have to ask for their glyphs again. Until
// they do, their old textures stay valid.
int glyphGeneration();
void forgetGlyphs();  // frees memory; the glyphs that are still needed are drawn again
Vec2 whiteSpot();     // the texture coordinate of a white pixel, which is used to draw underlines

}  // namespace engine
