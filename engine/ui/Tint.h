/*
 * Multiplies colours and draws plain boxes, placed and tinted by a node's draw state.
 */
#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// A channel of 255 keeps the other colour's value; 200 by 51 gives 40.
inline Color4B tinted(Color4B color, Color4B by) {
    return {color.r * by.r / 255, color.g * by.g / 255, color.b * by.b / 255, color.a * by.a / 255};
}

// A box of one colour in a node's own coordinates.
inline void drawBox(Renderer& renderer, const DrawState& own, const Rect& box, Color4B color) {
    Color4B tint = tinted(color, own.tint);
    // Row by row, not around the edge; transforming each corner separately lets the box rotate.
    const Vertex corners[] = {{own.place * Vec2(box.getMinX(), box.getMinY()), tint, {}},
                              {own.place * Vec2(box.getMaxX(), box.getMinY()), tint, {}},
                              {own.place * Vec2(box.getMinX(), box.getMaxY()), tint, {}},
                              {own.place * Vec2(box.getMaxX(), box.getMaxY()), tint, {}}};
    renderer.quads(corners, {});
}

}  // namespace engine
