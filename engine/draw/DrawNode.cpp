// Collects lines, curves and polygons as triangles, and draws them.
#include "engine/draw/DrawNode.h"

#include "engine/draw/Quad.h"

namespace engine {

DrawNode* DrawNode::create() {
    return make<DrawNode>();
}

void DrawNode::drawPolygon(const std::vector<Vec2>& corners, Color4B fill, float borderWidth,
                           Color4B border) {
    // Triangles that share the first corner. They fill a polygon only if it is convex.
    for (size_t i = 2; i < corners.size(); ++i) {
        // Five corners give the triangles 0-1-2, 0-2-3 and 0-3-4. Fewer than three corners give no
        // fill.
        for (Vec2 corner : {corners[0], corners[i - 1], corners[i]}) vertices.push_back({corner, fill, {}});
    }
    if (borderWidth <= 0) return;
    // The remainder leads from the last corner back to the first, which closes the border. Half of
    // its width lies outside the polygon.
    for (size_t i = 0; i < corners.size(); ++i) {
        drawLine(corners[i], corners[(i + 1) % corners.size()], border, borderWidth);
    }
}

void DrawNode::drawLine(Vec2 from, Vec2 to, Color4B color, float width) {
    const float length = from.distance(to);
    // Equal ends give no direction, and the next step would divide by zero.
    if (length <= 0) return;
    const Vec2 alongLine = (to - from) * (width / 2 / length);
    // A line from (0, 0) to (10, 0) with width 4 has `alongLine` (2, 0) and `toEdge` (0, 2), so it
    // covers y from -2 to 2.
    const Vec2 toEdge(-alongLine.y, alongLine.x);  // half the width, at a right angle to the line
    const Vec2 twoTriangles[] = {from - toEdge, to - toEdge, to + toEdge,
                                 from - toEdge, to + toEdge, from + toEdge};
    for (Vec2 corner : twoTriangles) vertices.push_back({corner, color, {}});
}

void DrawNode::drawCubicBezier(Vec2 from, Vec2 control1, Vec2 control2, Vec2 to, Color4B color, int segments,
                               float width) {
    Vec2 last = from;
    // Starts at 1 because `from` is already the first point. In the last step `t` is 1, so the
    // curve ends at `to`.
    for (int i = 1; i <= segments; ++i) {
        const float t = float(i) / float(segments), rest = 1 - t;
        const Vec2 next = from * (rest * rest * rest) + control1 * (3 * rest * rest * t) +
                          control2 * (3 * rest * t * t) + to * (t * t * t);
        drawLine(last, next, color, width);
        last = next;
    }
}

void DrawNode::draw(Renderer& renderer, const DrawState& state) {
    // Works on a copy, so the stored corners keep the node's own coordinates and untinted colours
    // for the next frame.
    std::vector<Vertex> placed = vertices;
    for (Vertex& corner : placed) {
        corner.position = state.transform * corner.position;
        corner.color = corner.color * state.tint;
    }
    renderer.triangles(placed, {.texture = nullptr, .blend = {}, .program = getShader()});
}

}  // namespace engine
