#include "engine/ui/LoadingBar.h"

#include <algorithm>
#include <cmath>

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

    auto corner = [&](float across, float up) {
        return Vertex{own.place * Vec2(size.width * across, size.height * up),
                      own.tint,
                      {upperLeft.x + (lowerRight.x - upperLeft.x) * across,
                       lowerRight.y + (upperLeft.y - lowerRight.y) * up}};
    };
    const Vertex corners[] = {corner(from, 0), corner(to, 0), corner(from, 1), corner(to, 1)};
    renderer.quads(corners, {frame->getTexture(), {}, getShader()});
}

}  // namespace engine
