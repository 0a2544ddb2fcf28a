#pragma once

#include <vector>

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// Writes the four corners of a box in the node's own coordinates; `upperLeft` and `lowerRight` are places in
// the texture.
inline void writeQuad(Vertex* out, const Affine& place, const Rect& box, Color4B color, Vec2 upperLeft,
                      Vec2 lowerRight) {
    Vec2 corner = place * box.origin;
    Vec2 right{place.a * box.size.width, place.b * box.size.width};
    Vec2 up{place.c * box.size.height, place.d * box.size.height};
    out[0] = {corner, color, {upperLeft.x, lowerRight.y}};
    out[1] = {corner + right, color, lowerRight};
    out[2] = {corner + up, color, upperLeft};
    out[3] = {corner + right + up, color, {lowerRight.x, upperLeft.y}};
}

inline void addQuad(std::vector<Vertex>& corners, const Affine& place, const Rect& box, Color4B color,
                    Vec2 upperLeft, Vec2 lowerRight) {
    corners.resize(corners.size() + 4);
    writeQuad(&corners[corners.size() - 4], place, box, color, upperLeft, lowerRight);
}

// A box of one colour, in the node's own coordinates.
inline void drawBox(Renderer& renderer, const DrawState& own, const Rect& box, Color4B color) {
    Vertex corners[4];
    writeQuad(corners, own.place, box, color * own.tint, {}, {});
    renderer.quads(corners, {});
}

}  // namespace engine
