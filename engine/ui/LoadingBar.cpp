/*
 * Draws a progress bar as a single quad: the setters store the picture and the percentage, and
 * `draw` cuts the rectangle and the texture area to the same share, so the picture is cropped, not
 * squeezed.
 */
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
    // An empty or unknown name keeps the previous picture and size.
    if (!found) return false;
    frame = found;
    setNaturalSize(frame->getSize());
    return true;
}

void LoadingBar::draw(Renderer& renderer, const DrawState& own) {
    if (!frame || !frame->getTexture() || percent <= 0) return;
    // At 30 percent, the visible part runs from 0 to 0.3, or from 0.7 to 1 if it starts at the
    // right.
    const float from = fromRight ? 1 - percent / 100 : 0, to = fromRight ? 1 : percent / 100;  // 0 to 1
    const Size size = getContentSize();
    const TextureArea& area = frame->getArea();
    Vertex corners[4];
    writeQuad(corners, own.transform, {size.width * from, 0, size.width * (to - from), size.height}, own.tint,
              {.upperLeft = area.at({from, 0}), .lowerRight = area.at({to, 1})});
    renderer.quads(corners, {frame->getTexture(), {}, getShader()});
}

}  // namespace engine
