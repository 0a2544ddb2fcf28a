#include "engine/draw/RadialProgress.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/draw/Quad.h"

namespace engine {
namespace {

// Where a ray from the middle of the unit square, clockwise from the top, meets its border.
Vec2 borderAt(float degrees) {
    float angle = degrees * std::numbers::pi_v<float> / 180;
    Vec2 way(std::sin(angle), std::cos(angle));
    return Vec2(0.5f, 0.5f) + way * (0.5f / std::max(std::abs(way.x), std::abs(way.y)));
}

}  // namespace

RadialProgress* RadialProgress::create(Sprite* picture) {
    auto* node = make<RadialProgress>();
    node->setAnchorPoint({0.5f, 0.5f});
    node->handDownTint(true);
    node->picture = picture;
    if (picture) node->setContentSize(picture->getContentSize());
    return node;
}

void RadialProgress::setPercentage(float value) {
    percent = value > 0 ? std::min(value, 100.0f) : 0;  // also for what is no number
}

void RadialProgress::draw(Renderer& renderer, const DrawState& state) {
    SpriteFrame* frame = picture ? picture->getFrame() : nullptr;
    if (!frame || !frame->getTexture() || percent <= 0) return;
    Size size = frame->getSize();
    Vec2 upperLeft = frame->getUpperLeft(), span = frame->getLowerRight() - upperLeft;
    Color4B color = Color4B(picture->getColor(), picture->getOpacity()) * state.tint;
    auto corner = [&](Vec2 part) {
        Vec2 seen(picture->isFlippedX() ? 1 - part.x : part.x, 1 - part.y);
        return Vertex{state.place * Vec2(part.x * size.width, part.y * size.height),
                      color,
                      {upperLeft.x + seen.x * span.x, upperLeft.y + seen.y * span.y}};
    };
    std::vector<Vertex> fan;
    float end = percent * 3.6f, last = 0;
    for (float next : {45.0f, 135.0f, 225.0f, 315.0f, 360.0f}) {
        next = std::min(next, end);
        if (next <= last) break;
        for (Vec2 part : {Vec2(0.5f, 0.5f), borderAt(last), borderAt(next)}) fan.push_back(corner(part));
        last = next;
    }
    renderer.triangles(fan, {frame->getTexture(), picture->getBlendFunc(), getShader()});
}

}  // namespace engine
