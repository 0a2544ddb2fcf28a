#include "engine/ui/LoadingBar.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/Quad.h"

namespace engine {

LoadingBar* LoadingBar::create(const std::string& picture, float percent) {
    LoadingBar* bar = make<LoadingBar>();
    bar->setPicture(picture);
    bar->setPercent(percent);
    return bar;
}

void LoadingBar::setPercent(float value) {
    if (!std::isnan(value)) percent = std::clamp(value, 0.0f, 100.0f);
}

bool LoadingBar::setPicture(const std::string& name) {
    SpriteFrame* found = name.empty() ? nullptr : findPicture(name);
    if (!found) return false;
    frame = found;
    if (!isSizeFixed()) takeContentSize(frame->getSize());
    return true;
}

void LoadingBar::draw(Renderer& renderer, const DrawState& own) {
    if (!frame || !frame->getTexture() || percent <= 0) return;
    float from = fromRight ? 1 - percent / 100 : 0, to = fromRight ? 1 : percent / 100;
    Size size = getContentSize();
    Vec2 upperLeft = frame->getUpperLeft(), lowerRight = frame->getLowerRight();
    float width = lowerRight.x - upperLeft.x;
    Vertex corners[4];
    writeQuad(corners, own.transform, {size.width * from, 0, size.width * (to - from), size.height}, own.tint,
              {upperLeft.x + width * from, upperLeft.y}, {upperLeft.x + width * to, lowerRight.y});
    renderer.quads(corners, {frame->getTexture(), {}, getShader()});
}

}  // namespace engine
