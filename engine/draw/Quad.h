#pragma once

#include <vector>

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// Writes the four corners of a box to `out`. The box is in the node's own coordinates; `upperLeft` and
// `lowerRight` are texture coordinates.
inline void writeQuad(Vertex* out, const Affine& transform, const Rect& box, Color4B color, Vec2 upperLeft,
                      Vec2 lowerRight) {
    const Vec2 corner = transform * box.origin;
    const Vec2 right{transform.a * box.size.width, transform.b * box.size.width};
    const Vec2 up{transform.c * box.size.height, transform.d * box.size.height};
    out[0] = {corner, color, {upperLeft.x, lowerRight.y}};
    out[1] = {corner + right, color, lowerRight};
    out[2] = {corner + up, color, upperLeft};
    out[3] = {corner + right + up, color, {lowerRight.x, upperLeft.y}};
}

inline void addQuad(std::vector<Vertex>& corners, const Affine& transform, const Rect& box, Color4B color,
                    Vec2 upperLeft, Vec2 lowerRight) {
    corners.resize(corners.size() + 4);
    writeQuad(&corners[corners.size() - 4], transform, box, color, upperLeft, lowerRight);
}

// Draws a box of one colour. The box is in the node's own coordinates.
inline void drawBox(Renderer& renderer, const DrawState& state, const Rect& box, Color4B color) {
    Vertex corners[4];
    writeQuad(corners, state.transform, box, color * state.tint, {}, {});
    renderer.quads(corners, {});
}

}  // namespace engine
