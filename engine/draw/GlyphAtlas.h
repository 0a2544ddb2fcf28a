#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "engine/render/Texture.h"

namespace engine {

// The opacity of each pixel of a glyph.
struct GlyphBitmap {
    const uint8_t* opacities;
    int bytesPerRow, width, height;
    int left, top;  // distance from the pen position to the upper left corner
};

// The picture of a glyph on a shared texture.
struct GlyphPicture {
    RefPtr<Texture> texture;
    TextureArea area;
    Size size;              // pixels
    int left = 0, top = 0;  // see `GlyphBitmap`
};

// The shared textures with the pictures of all glyphs, called pages. They are filled row by row. When the
// last page is full, the atlas is emptied and starts again.
class GlyphAtlas {
public:
    static GlyphAtlas& shared();

    // Copies a glyph to a page. The result has no texture if the glyph is empty or too large.
    GlyphPicture add(const GlyphBitmap&);
    // Frees the memory. Labels keep the old pages alive until they draw their letters again.
    void clear();
    // Increases whenever the atlas is emptied, which any call to `add` can do. Afterwards, glyphs have to be
    // added again when they are needed.
    int getGeneration() const { return generation; }

    // The texture coordinate of a white pixel, which exists on every page. Underlines are drawn with it,
    // because a label that uses only one texture needs only one draw call.
    static Vec2 whiteSpot();

private:
    static constexpr int edge = 1024;  // pixels
    static constexpr int maxPages = 6;
    static constexpr int whiteSpotEdge = 4;  // pixels; the spot is in the upper left corner of each page

    struct Place {
        int x, y;
    };
    Place takePlace(int width, int height);
    void startNewRow();
    void addPage();

    std::vector<RefPtr<Texture>> pages;
    int nextX = 0, nextY = 0, rowHeight = 0;  // the place for the next glyph on the last page
    int generation = 0;
};

}  // namespace engine
