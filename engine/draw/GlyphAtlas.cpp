// Packs the pictures of letters into a few shared textures, called pages. A page is filled row by row. When
// all pages are full, `add` empties the atlas. Then fonts notice that `getGeneration` has changed, and add
// their letters again.
#include "engine/draw/GlyphAtlas.h"

#include <algorithm>

namespace engine {

namespace {

// Pages have two bytes per pixel: brightness, which is always white, and alpha.
constexpr uint8_t white = 255, transparent = 0, opaque = 255;

std::vector<uint8_t> toPagePixels(const GlyphBitmap& glyph) {
    std::vector<uint8_t> pixels;
    pixels.reserve(size_t(glyph.width) * size_t(glyph.height) * 2);
    for (int row = 0; row < glyph.height; ++row) {
        const uint8_t* opacities = glyph.opacities + std::ptrdiff_t(row) * glyph.bytesPerRow;
        for (int column = 0; column < glyph.width; ++column) {
            pixels.push_back(white);
            pixels.push_back(opacities[column]);
        }
    }
    return pixels;
}

}  // namespace

GlyphAtlas& GlyphAtlas::shared() {
    static auto* atlas = new GlyphAtlas;  // never deleted, so that it outlives all static objects
    return *atlas;
}

GlyphPicture GlyphAtlas::add(const GlyphBitmap& glyph) {
    const bool isEmpty = glyph.width <= 0 || glyph.height <= 0;  // for example, a space
    // A glyph must fit beside the white spot of a new page, with an empty pixel on both sides. Larger glyphs
    // should not exist, because labels stretch large letters.
    constexpr int longest = edge - whiteSpotEdge - 2;
    const bool isTooLarge = glyph.width > longest || glyph.height > longest;
    if (isEmpty || isTooLarge) return {};

    const auto [x, y] = takePlace(glyph.width, glyph.height);
    pages.back()->write(x, y, glyph.width, glyph.height, toPagePixels(glyph).data());
    return {.texture = pages.back(),
            .area = {Vec2(float(x), float(y)) / edge,
                     Vec2(float(x + glyph.width), float(y + glyph.height)) / edge},
            .size = Size(float(glyph.width), float(glyph.height)),
            .left = glyph.left,
            .top = glyph.top};
}

// Finds a place on the last page, or adds a page, which may empty the atlas. There is an empty pixel between
// neighbouring glyphs.
GlyphAtlas::Place GlyphAtlas::takePlace(int width, int height) {
    if (pages.empty()) addPage();
    const bool isRowFull = nextX + width + 1 > edge;
    if (isRowFull) startNewRow();
    const bool isPageFull = nextY + height + 1 > edge;
    if (isPageFull) addPage();
    const Place place{.x = nextX, .y = nextY};
    nextX += width + 1;
    rowHeight = std::max(rowHeight, height);
    return place;
}

void GlyphAtlas::startNewRow() {
    nextX = 1;
    nextY += rowHeight + 1;
    rowHeight = 0;
}

void GlyphAtlas::addPage() {
    if (pages.size() == maxPages) clear();
    // A new page is transparent, except for the white spot in the upper left corner.
    std::vector<uint8_t> pixels(size_t(edge) * edge * 2, white);
    for (size_t y = 0; y < edge; ++y) {
        for (size_t x = 0; x < edge; ++x) {
            const bool isInWhiteSpot = x < whiteSpotEdge && y < whiteSpotEdge;
            pixels[(y * edge + x) * 2 + 1] = isInWhiteSpot ? opaque : transparent;
        }
    }
    pages.emplace_back(Texture::createGrey(edge, edge, std::move(pixels)));
    // The spot is the first picture of the first row
    nextX = whiteSpotEdge + 1;
    nextY = 1;
    rowHeight = whiteSpotEdge;
}

void GlyphAtlas::clear() {
    pages.clear();
    ++generation;
}

// The texture coordinate of the middle of the white spot. Labels use it to draw underlines.
Vec2 GlyphAtlas::whiteSpot() {
    return Vec2(1, 1) * (whiteSpotEdge / 2.0f / edge);
}

}  // namespace engine
