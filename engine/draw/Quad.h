#pragma once

#include <vector>

#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/Node.h"

namespace engine {

// Writes the four corners of a box to `out`, in the order that `Renderer::quads` needs. The box is in the
// node's own coordinates and shows this part of a texture.
inline void writeQuad(Vertex* out, const Affine& transform, const Rect& box, Color4B color,
                      const TextureArea& area) {
    const Vec2 corner = transform * box.origin;
    const Vec2 right{transform.a * box.size.width, transform.b * box.size.width};
    const Vec2 up{transform.c * box.size.height, transform.d * box.size.height};
    out[0] = {corner, color, {area.upperLeft.x, area.lowerRight.y}};
    out[1] = {corner + right, color, area.lowerRight};
    out[2] = {corner + up, color, area.upperLeft};
    out[3] = {corner + right + up, color, {area.lowerRight.x, area.upperLeft.y}};
}

inline void addQuad(std::vector<Vertex>& corners, const Affine& transform, const Rect& box, Color4B color,
                    const TextureArea& area) {
    corners.resize(corners.size() + 4);
    writeQuad(&corners[corners.size() - 4], transform, box, color, area);
}

// Draws a box of one colour. The box is in the node's own coordinates.
inline void drawBox(Renderer& renderer, const DrawState& state, const Rect& box, Color4B color) {
    Vertex corners[4];
    writeQuad(corners, state.transform, box, color * state.tint, {});
    renderer.quads(corners, {});
}

}  // namespace engine
