// Draws the letters of a label and decides how long they can be used. Letters are sharp only at the scale for
// which they were drawn. But while a label grows or shrinks, drawing them again in every frame would take too
// long.
#include "engine/draw/DrawnText.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

using Piece = DrawnText::Piece;

constexpr float maxGlyphSize = 220;  // pixels; larger letters are drawn at this size and stretched

// Return how much of the free space goes before or above the text: none, half or all of it.
float shareBefore(TextAlign align) {
    return align == TextAlign::Left ? 0 : align == TextAlign::Center ? 0.5f : 1;
}
float shareAbove(TextVAlign align) {
    return align == TextVAlign::Top ? 0 : align == TextVAlign::Center ? 0.5f : 1;
}

// Creates the pieces of a text at a certain scale.
class TextPainter {
public:
    TextPainter(const TextLayout& layout, const TextLook& look, float pixelsPerPoint, float outlinePixels)
        : layout(layout),
          look(look),
          scale(pixelsPerPoint),
          em(layout.fontSize * scale),
          outline(outlinePixels) {}

    // Adds all letters, and the rules that underline them or strike them through.
    std::vector<Piece> drawAll(Size area, bool isUpright) {
        // The positions of the rules relative to the baseline, as fractions of the font size
        constexpr float underline = -0.12f, strikeThrough = 0.26f;
        for (size_t i = 0; i < layout.getLines().size(); ++i) {
            const TextLayout::Line& line = layout.getLines()[i];
            Vec2 start = startOf(i, area) * scale;
            if (isUpright) start.y = std::round(start.y);
            Vec2 pen = start;
            for (size_t glyph = line.from; glyph < line.to; ++glyph) {
                addGlyph(layout.getGlyph(glyph), pen);
                pen.x += layout.advance(layout.getGlyph(glyph)) * scale;
            }
            const float length = line.width * scale;
            if (look.style & Label::Underline) addRule({start.x, start.y + em * underline}, length);
            if (look.style & Label::StrikeThrough) addRule({start.x, start.y + em * strikeThrough}, length);
        }
        return std::move(pieces);
    }

private:
    // Returns the pen position at the start of a line, in points.
    Vec2 startOf(size_t line, Size area) const {
        const float step = layout.lineStep();
        const float freeWidth = area.width - layout.getLines()[line].width;
        const float freeHeight = area.height - step * float(layout.getLines().size());
        const float lineTop = area.height - freeHeight * shareAbove(look.valign) - step * float(line);
        const float spaceAboveLetters = (step - layout.letterHeight()) / 2;
        return {freeWidth * shareBefore(look.align), lineTop - spaceAboveLetters - layout.ascent()};
    }

    void addGlyph(const ShapedGlyph& glyph, Vec2 pen) {
        // Letters start at quarters of a pixel. That keeps them sharp and the gaps between them even.
        const float x = std::round((pen.x + glyph.x * em) * 4) / 4, wholeX = std::floor(x);
        const GlyphPicture& picture =
            glyph.face->picture(glyph.glyph, {.emSize = em,
                                              .outline = outline,
                                              .isItalic = (look.style & Label::Italics) != 0,
                                              .isBold = (look.style & Label::Bold) != 0,
                                              .shiftInQuarters = int((x - wholeX) * 4)});
        if (!picture.texture) return;  // for example, a space
        const Vec2 lowerLeft(wholeX + float(picture.left),
                             pen.y + glyph.y * em + float(picture.top) - picture.size.height);
        pieces.push_back(
            {.texture = picture.texture, .box = {lowerLeft, picture.size}, .area = picture.area});
    }

    // Adds a horizontal line. It is drawn with the white spot of a texture that the letters use anyway.
    void addRule(Vec2 start, float length) {
        if (pieces.empty()) return;  // a text that consists of spaces
        const float thickness = std::max(1.0f, std::round(em / 14));
        const Rect box(start.x - outline, std::round(start.y) - outline, length + 2 * outline,
                       thickness + 2 * outline);
        const Vec2 white = GlyphAtlas::whiteSpot();
        pieces.push_back({.texture = pieces.front().texture, .box = box, .area = {white, white}});
    }

    const TextLayout& layout;
    const TextLook& look;
    const float scale;  // pixels per point
    const float em;     // the font size in pixels
    const float outline;
    std::vector<Piece> pieces;
};

}  // namespace

void DrawnText::drawAll(const TextLayout& layout, const TextLook& look, bool isUpright, Size area) {
    drawnGeneration = GlyphAtlas::shared().getGeneration();
    letters = TextPainter(layout, look, drawnScale, 0).drawAll(area, isUpright);
    outlines.clear();
    if (look.outlineWidth <= 0) return;
    outlines = TextPainter(layout, look, drawnScale, look.outlineWidth * drawnScale).drawAll(area, isUpright);
}

// While a label changes its size, its letters are only scaled, unless they would look blurred or rough.
bool DrawnText::canBeReused(float wantedScale, bool changesSize) const {
    constexpr float blurred = 1.3f, rough = 0.4f;
    const bool isDrawn = drawnScale > 0 && drawnGeneration == GlyphAtlas::shared().getGeneration();
    if (!isDrawn) return false;
    if (!changesSize) return wantedScale == drawnScale;
    return wantedScale < drawnScale * blurred && wantedScale > drawnScale * rough;
}

Affine DrawnText::prepare(const TextLayout& layout, const TextLook& look, Affine transform,
                          float pixelsPerPoint, Size area) {
    const Affine last = lastTransform.value_or(transform);
    lastTransform = transform;
    const bool isUpright = transform.b == 0 && transform.c == 0 && transform.a > 0 && transform.d > 0;
    const bool changesSize =
        transform.a != last.a || transform.b != last.b || transform.c != last.c || transform.d != last.d;
    const bool isStill = !changesSize && transform.tx == last.tx && transform.ty == last.ty;

    const float ownScale = std::hypot(transform.c, transform.d);
    const float wantedScale =
        std::clamp(pixelsPerPoint * ownScale, 2 / layout.fontSize, maxGlyphSize / layout.fontSize);
    if (!canBeReused(wantedScale, changesSize)) {
        // A label that appears by growing is drawn at its normal size from the start.
        drawnScale = changesSize ? std::max(wantedScale, pixelsPerPoint) : wantedScale;
        drawAll(layout, look, isUpright, area);
    }

    if (isUpright && isStill) {  // start at a whole pixel
        transform.tx = std::round(transform.tx * pixelsPerPoint) / pixelsPerPoint;
        transform.ty = std::round(transform.ty * pixelsPerPoint) / pixelsPerPoint;
    }
    return transform * Affine{1 / drawnScale, 0, 0, 1 / drawnScale, 0, 0};
}

}  // namespace engine
