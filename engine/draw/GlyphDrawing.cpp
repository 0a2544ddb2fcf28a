// Draws the glyphs of fonts with FreeType. Normal fonts contain outlines, which can be drawn at any size.
// Emoji fonts contain coloured pictures of a single size.
#include "engine/draw/GlyphDrawing.h"

#include FT_OUTLINE_H
#include FT_STROKER_H
#include FT_GLYPH_H

#include <cmath>

#include "engine/draw/ColourPicture.h"

namespace engine {
namespace {

// FreeType measures in 1/64 of a pixel.
FT_Pos toFreeType(float pixels) {
    return static_cast<FT_Pos>(std::lround(pixels * 64));
}

// FreeType's functions return 0 on success.
bool succeeded(FT_Error error) {
    return error == 0;
}

void applyStyle(FT_Outline& shape, const GlyphLook& look) {
    if (look.isBold) FT_Outline_Embolden(&shape, toFreeType(look.emSize / 24));
    if (look.isItalic) {
        const FT_Matrix slant = {0x10000, 0x3600, 0, 0x10000};  // about 12 degrees
        FT_Outline_Transform(&shape, &slant);
    }
    FT_Outline_Translate(&shape, toFreeType(float(look.shiftInQuarters) / 4), 0);
}

// Makes the glyph larger by this width on all sides, with rounded corners. Drawn behind the normal glyph, the
// larger one looks like an outline. If there is not enough memory, returns the glyph unchanged.
FT_Glyph enlarge(FT_Glyph glyph, float pixels) {
    FT_Stroker stroker;
    if (!succeeded(FT_Stroker_New(freeType(), &stroker))) return glyph;
    FT_Stroker_Set(stroker, toFreeType(pixels), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&glyph, stroker, /*inside*/ false, /*destroy the old glyph*/ true);
    FT_Stroker_Done(stroker);
    return glyph;
}

GlyphPicture drawLetter(FT_Face face, uint32_t index, const GlyphLook& look) {
    constexpr int dotsPerInch = 72;  // makes FreeType's points as large as pixels
    FT_Set_Char_Size(face, 0, toFreeType(look.emSize), dotsPerInch, dotsPerInch);
    if (!succeeded(FT_Load_Glyph(face, index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT))) return {};
    applyStyle(face->glyph->outline, look);
    FT_Glyph glyph = nullptr;
    if (!succeeded(FT_Get_Glyph(face->glyph, &glyph))) return {};
    if (look.outline > 0) glyph = enlarge(glyph, look.outline);
    GlyphPicture picture;
    if (succeeded(
            FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, /*destroy the old glyph*/ true))) {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
        picture = GlyphAtlas::shared().add({.opacities = drawn->bitmap.buffer,
                                            .bytesPerRow = drawn->bitmap.pitch,
                                            .width = static_cast<int>(drawn->bitmap.width),
                                            .height = static_cast<int>(drawn->bitmap.rows),
                                            .left = drawn->left,
                                            .top = drawn->top});
    }
    FT_Done_Glyph(glyph);
    return picture;
}

// Emoji are shown as line drawings, so that they can have the colour of the text.
GlyphPicture drawEmoji(FT_Face face, uint32_t index, const GlyphLook& look) {
    const bool isForOutline = look.outline > 0;  // emoji have none
    if (isForOutline) return {};
    const bool isLoaded =
        succeeded(FT_Select_Size(face, 0)) && succeeded(FT_Load_Glyph(face, index, FT_LOAD_COLOR));
    if (!isLoaded) return {};
    const FT_GlyphSlot slot = face->glyph;
    if (slot->bitmap.pixel_mode != FT_PIXEL_MODE_BGRA) return {};
    const float scale = look.emSize / face->size->metrics.y_ppem;
    auto scaled = [scale](auto length) { return static_cast<int>(std::lround(float(length) * scale)); };
    const int width = scaled(slot->bitmap.width), height = scaled(slot->bitmap.rows);
    if (width <= 0 || height <= 0) return {};
    const ColourPicture picture{.bytes = slot->bitmap.buffer,
                                .bytesPerRow = slot->bitmap.pitch,
                                .width = static_cast<int>(slot->bitmap.width),
                                .height = static_cast<int>(slot->bitmap.rows)};
    const std::vector<uint8_t> lines = drawnInLines(picture, width, height);
    return GlyphAtlas::shared().add({.opacities = lines.data(),
                                     .bytesPerRow = width,
                                     .width = width,
                                     .height = height,
                                     .left = scaled(slot->bitmap_left),
                                     .top = scaled(slot->bitmap_top)});
}

}  // namespace

FT_Library freeType() {
    static FT_Library shared = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return shared;
}

GlyphPicture drawGlyph(FT_Face face, uint32_t glyph, const GlyphLook& look) {
    return FT_IS_SCALABLE(face) ? drawLetter(face, glyph, look) : drawEmoji(face, glyph, look);
}

}  // namespace engine
