// Draws the letters of a label and decides when they have to be drawn again. Letters are sharp only at the
// scale for which they were drawn. But while a label grows or shrinks, drawing them again in every frame
// would take too long, so their pictures are stretched instead.
#include "engine/draw/DrawnText.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

using Piece = DrawnText::Piece;

// The range of font sizes, in pixels, at which glyphs are rendered. Text outside this range is scaled.
constexpr float minGlyphSize = 2, maxGlyphSize = 220;

// Limits the scale to these glyph sizes.
float limitScale(float scale, float fontSize) {
    return std::clamp(scale, minGlyphSize / fontSize, maxGlyphSize / fontSize);
}

// Shifts the label to the nearest whole pixel, because its letters are sharper there.
void moveToWholePixel(Affine& transform, float pixelsPerPoint) {
    transform.tx = std::round(transform.tx * pixelsPerPoint) / pixelsPerPoint;
    transform.ty = std::round(transform.ty * pixelsPerPoint) / pixelsPerPoint;
}

// Return how much of the free space goes before or above the text: none, half or all of it.
float shareBefore(TextAlign align) {
    if (align == TextAlign::Left) return 0;
    return align == TextAlign::Center ? 0.5f : 1;
}
float shareAbove(TextVAlign align) {
    if (align == TextVAlign::Top) return 0;
    return align == TextVAlign::Center ? 0.5f : 1;
}

// Whether the transforms differ only in their offsets.
bool haveSameMatrix(const Affine& one, const Affine& other) {
    return one.a == other.a && one.b == other.b && one.c == other.c && one.d == other.d;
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

    // Returns the letters, and the bars that underline them or strike them through.
    std::vector<Piece> createPieces(Size labelSize, bool isUpright) {
        // Heights of the bars above the baseline, as fractions of the font size
        constexpr float underline = -0.12f, strikeThrough = 0.26f;
        for (size_t i = 0; i < layout.getLines().size(); ++i) {
            const TextLayout::Line& line = layout.getLines()[i];
            Vec2 start = startOf(i, labelSize) * scale;
            if (isUpright) start.y = std::round(start.y);  // letters on whole pixels are sharper
            Vec2 pen = start;
            for (size_t glyph = line.from; glyph < line.to; ++glyph) {
                addGlyph(layout.getGlyph(glyph), pen);
                pen.x += layout.advance(layout.getGlyph(glyph)) * scale;
            }
            const float length = line.width * scale;
            if (look.style & Label::Underline) addBar({start.x, start.y + em * underline}, length);
            if (look.style & Label::StrikeThrough) addBar({start.x, start.y + em * strikeThrough}, length);
        }
        return std::move(pieces);
    }

private:
    // Returns the pen position at the start of a line, in points.
    Vec2 startOf(size_t line, Size labelSize) const {
        const float step = layout.lineStep();
        const float freeWidth = labelSize.width - layout.getLines()[line].width;
        const float freeHeight = labelSize.height - step * float(layout.getLines().size());
        const float lineTop = labelSize.height - freeHeight * shareAbove(look.valign) - step * float(line);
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

    // Stretches the white spot that every texture with letters has at the same place, so the bar needs no
    // texture of its own.
    void addBar(Vec2 start, float length) {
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

void DrawnText::draw(const TextLayout& layout, const TextLook& look, Size labelSize, bool isUpright) {
    drawnGeneration = GlyphAtlas::shared().getGeneration();
    letters = TextPainter(layout, look, drawnScale, 0).createPieces(labelSize, isUpright);
    outlines.clear();
    if (look.outlineWidth <= 0) return;
    const float outlinePixels = look.outlineWidth * drawnScale;
    outlines = TextPainter(layout, look, drawnScale, outlinePixels).createPieces(labelSize, isUpright);
}

// A label that scales or turns can keep its old letters, stretched, unless they would look blurred or rough.
bool DrawnText::canBeReused(float wantedScale, bool isScalingOrTurning) const {
    // `clear` sets the scale to 0 when the text or its look changes.
    const bool isDrawn = drawnScale > 0 && drawnGeneration == GlyphAtlas::shared().getGeneration();
    if (!isDrawn) return false;
    if (!isScalingOrTurning) return wantedScale == drawnScale;
    constexpr float blurred = 1.3f, rough = 0.4f;
    const float stretching = wantedScale / drawnScale;
    return stretching < blurred && stretching > rough;
}

// Returns the transform from the pixels of the drawn pieces to the screen.
Affine DrawnText::prepare(const TextLayout& layout, const TextLook& look, Affine transform,
                          float pixelsPerPoint, Size labelSize) {
    const Affine last = lastTransform.value_or(transform);
    lastTransform = transform;
    const bool isUpright = transform.b == 0 && transform.c == 0 && transform.a > 0 && transform.d > 0;
    const bool isScalingOrTurning = !haveSameMatrix(transform, last);
    const bool isMoving = transform.tx != last.tx || transform.ty != last.ty;

    const float labelScale = std::hypot(transform.c, transform.d);
    const float wantedScale = limitScale(pixelsPerPoint * labelScale, layout.fontSize);
    if (!canBeReused(wantedScale, isScalingOrTurning)) {
        // If a label grows into view, its letters are drawn for its normal size from the start.
        const float normalScale = limitScale(pixelsPerPoint, layout.fontSize);
        drawnScale = isScalingOrTurning ? std::max(wantedScale, normalScale) : wantedScale;
        draw(layout, look, labelSize, isUpright);
    }

    const bool isResting = !isScalingOrTurning && !isMoving;
    if (isUpright && isResting) moveToWholePixel(transform, pixelsPerPoint);
    const Affine fromPixelsToPoints{1 / drawnScale, 0, 0, 1 / drawnScale, 0, 0};
    return transform * fromPixelsToPoints;
}

}  // namespace engine
