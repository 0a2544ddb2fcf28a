// Shows a slice of a picture, like a slice of a pie chart. It starts at the top and grows clockwise.
#include "engine/draw/RadialProgress.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/draw/Quad.h"

namespace engine {
namespace {

constexpr Vec2 centre(0.5f, 0.5f);

// Returns the point where a ray from the centre of the unit square meets its border. 0 degrees is up, and
// angles increase clockwise.
Vec2 borderAt(float degrees) {
    const float angle = degrees * std::numbers::pi_v<float> / 180;
    const Vec2 direction(std::sin(angle), std::cos(angle));
    return centre + direction * (0.5f / std::max(std::abs(direction.x), std::abs(direction.y)));
}

}  // namespace

RadialProgress* RadialProgress::create(Sprite* picture) {
    auto* node = make<RadialProgress>();
    node->setAnchorPoint(centre);
    node->setTintsChildren(true);
    node->picture = picture;
    if (picture) node->setContentSize(picture->getContentSize());
    return node;
}

void RadialProgress::setPercentage(float value) {
    percent = value > 0 ? std::min(value, 100.0f) : 0;  // NaN gives 0
}

void RadialProgress::draw(Renderer& renderer, const DrawState& state) {
    SpriteFrame* frame = picture ? picture->getFrame() : nullptr;
    if (!frame || !frame->getTexture() || percent <= 0) return;
    Size size = frame->getSize();
    const TextureArea area = picture->isFlippedX() ? frame->getArea().flippedX() : frame->getArea();
    Color4B color = Color4B(picture->getColor(), picture->getOpacity()) * state.tint;
    // Maps a point of the unit square to the picture.
    auto vertexAt = [&](Vec2 point) {
        return Vertex{state.transform * Vec2(point.x * size.width, point.y * size.height), color,
                      area.at({point.x, 1 - point.y})};
    };
    // Split the slice into triangles at the corners of the picture.
    std::vector<Vertex> triangles;
    const float endDegrees = percent * 3.6f;
    float from = 0;
    for (float cornerOrTop : {45.0f, 135.0f, 225.0f, 315.0f, 360.0f}) {
        const float to = std::min(cornerOrTop, endDegrees);
        if (to <= from) break;
        for (Vec2 point : {centre, borderAt(from), borderAt(to)}) triangles.push_back(vertexAt(point));
        from = to;
    }
    renderer.triangles(
        triangles,
        {.texture = frame->getTexture(), .blend = picture->getBlendFunc(), .program = getShader()});
}

}  // namespace engine
