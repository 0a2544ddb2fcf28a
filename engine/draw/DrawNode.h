#pragma once

#include <vector>

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// Filled shapes and lines. Also a stencil.
class DrawNode : public Node {
public:
    static DrawNode* create();

    // Convex; a border of width 0 is none.
    void drawPolygon(const std::vector<Vec2>& corners, Color4B fill, float borderWidth = 0,
                     Color4B border = {});
    void drawLine(Vec2 from, Vec2 to, Color4B color, float width = 1);
    void drawCubicBezier(Vec2 from, Vec2 control1, Vec2 control2, Vec2 to, Color4B color, int segments = 100,
                         float width = 1);
    void clear() { triangles.clear(); }

    void draw(Renderer&, const DrawState&) override;

private:
    std::vector<Vertex> triangles;
};

}  // namespace engine
