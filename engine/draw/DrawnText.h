#pragma once

#include <optional>
#include <vector>

#include "engine/draw/Label.h"
#include "engine/draw/TextLayout.h"

namespace engine {

// How a label looks, apart from the colours.
struct TextLook {
    TextAlign align = TextAlign::Left;
    TextVAlign valign = TextVAlign::Top;
    float outlineWidth = 0;  // points
    int style = 0;           // see `Label::Style`
};

// The pictures of a label's letters, drawn for one scale. They are reused as long as possible, because
// drawing letters takes much longer than moving them.
class DrawnText {
public:
    // A part of a texture that shows a glyph, or a piece of an underline. The box is relative to the lower
    // left corner of the label, in pixels at the scale for which the label was drawn.
    struct Piece {
        RefPtr<Texture> texture;
        Rect box;
        TextureArea area;
    };

    void clear() { drawnScale = 0; }
    // Draws the letters again if necessary. `transform` is the label's transform in the current frame.
    // Returns the transform with which the pieces have to be displayed.
    Affine prepare(const TextLayout&, const TextLook&, Affine transform, float pixelsPerPoint,
                   Size labelSize);

    const std::vector<Piece>& getLetters() const { return letters; }
    const std::vector<Piece>& getOutlines() const { return outlines; }  // empty if the text has no outline

private:
    bool canBeReused(float wantedScale, bool isScalingOrTurning) const;
    void draw(const TextLayout&, const TextLook&, Size labelSize, bool isUpright);

    std::vector<Piece> letters, outlines;
    float drawnScale = 0;                 // in pixels per point; 0 if the letters have to be drawn again
    int drawnGeneration = 0;              // of the `GlyphAtlas`
    std::optional<Affine> lastTransform;  // in the last frame in which the label was drawn
};

}  // namespace engine
