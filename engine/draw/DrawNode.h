#pragma once

#include <vector>

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// Draws filled polygons, lines and curves. It is also useful as the stencil of a `ClippingNode`.
class DrawNode : public Node {
public:
    static DrawNode* create();

    // The polygon must be convex.
    void drawPolygon(const std::vector<Vec2>& corners, Color4B fill, float borderWidth = 0,
                     Color4B border = {});
    void drawLine(Vec2 from, Vec2 to, Color4B color, float width = 1);
    void drawCubicBezier(Vec2 from, Vec2 control1, Vec2 control2, Vec2 to, Color4B color, int segments = 100,
                         float width = 1);
    void clear() { vertices.clear(); }

    void draw(Renderer&, const DrawState&) override;

private:
    std::vector<Vertex> vertices;  // of triangles
};

}  // namespace engine
