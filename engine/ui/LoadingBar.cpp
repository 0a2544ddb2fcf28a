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
    Size whole = frame->getTexture()->getSize(), size = getContentSize();
    const Rect& part = frame->getPart();

    auto corner = [&](float across, float up) {
        Vec2 picture(part.getMinX() + part.size.width * across, part.getMinY() + part.size.height * (1 - up));
        return Vertex{own.place * Vec2(size.width * across, size.height * up),
                      own.tint,
                      {picture.x / whole.width, picture.y / whole.height}};
    };
    const Vertex corners[] = {corner(from, 0), corner(to, 0), corner(from, 1), corner(to, 1)};
    renderer.quads(corners, {frame->getTexture(), {}, getShader()});
}

}  // namespace engine
