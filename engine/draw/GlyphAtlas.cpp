#include "engine/draw/GlyphAtlas.h"

#include <algorithm>

namespace engine {

GlyphAtlas& GlyphAtlas::shared() {
    static auto* atlas = new GlyphAtlas;
    return *atlas;
}

GlyphPicture GlyphAtlas::add(const GlyphBitmap& glyph) {
    constexpr int longest = edge - whiteSpotEdge - 2;  // with an empty pixel on both sides
    const bool isEmpty = glyph.width <= 0 || glyph.height <= 0;
    if (isEmpty || glyph.width > longest || glyph.height > longest) return {};

    // Find a place. There is an empty pixel between neighbouring glyphs.
    if (pages.empty() || !fitsOnPage(glyph.width, glyph.height)) addPage();
    if (needsNewRow(glyph.width)) {
        nextX = 1;
        nextY += rowHeight + 1;
        rowHeight = 0;
    }
    const int x = nextX, y = nextY;
    nextX += glyph.width + 1;
    rowHeight = std::max(rowHeight, glyph.height);

    // Two bytes per pixel: brightness, which is always white, and alpha
    const size_t width = size_t(glyph.width), height = size_t(glyph.height);
    std::vector<uint8_t> pixels(width * height * 2, 255);
    for (size_t row = 0; row < height; ++row) {
        const uint8_t* opacities = glyph.opacities + std::ptrdiff_t(row) * glyph.bytesPerRow;
        for (size_t column = 0; column < width; ++column) {
            pixels[(row * width + column) * 2 + 1] = opacities[column];
        }
    }
    pages.back()->write(x, y, glyph.width, glyph.height, pixels.data());
    return {.texture = pages.back(),
            .area = {Vec2(float(x), float(y)) / edge,
                     Vec2(float(x + glyph.width), float(y + glyph.height)) / edge},
            .size = Size(float(glyph.width), float(glyph.height)),
            .left = glyph.left,
            .top = glyph.top};
}

bool GlyphAtlas::fitsOnPage(int width, int height) const {
    const int top = needsNewRow(width) ? nextY + rowHeight + 1 : nextY;
    return top + height + 1 <= edge;
}

void GlyphAtlas::addPage() {
    if (pages.size() == maxPages) clear();
    // The whole page is white, but only the white spot is opaque.
    std::vector<uint8_t> pixels(size_t(edge) * edge * 2, 255);
    for (size_t i = 1; i < pixels.size(); i += 2) pixels[i] = 0;
    for (size_t y = 0; y < whiteSpotEdge; ++y) {
        for (size_t x = 0; x < whiteSpotEdge; ++x) pixels[(y * edge + x) * 2 + 1] = 255;
    }
    pages.emplace_back(Texture::createGrey(edge, edge, std::move(pixels)));
    nextX = whiteSpotEdge + 1;
    nextY = 1;
    rowHeight = whiteSpotEdge;
}

void GlyphAtlas::clear() {
    pages.clear();
    ++generation;
}

Vec2 GlyphAtlas::whiteSpot() {
    return Vec2(1, 1) * (whiteSpotEdge / 2.0f / edge);
}

}  // namespace engine
