#include "engine/draw/Shatter.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Random.h"
#include "engine/draw/Quad.h"

namespace engine {
namespace {

constexpr float edge = 16;  // of a square, in points

}  // namespace

ShatterSprite* ShatterSprite::create(const std::string& picture) {
    auto* sprite = make<ShatterSprite>();
    sprite->initWithPicture(picture);
    return sprite;
}

bool ShatterSprite::initWithPicture(const std::string& picture) {
    bool found = Sprite::initWithPicture(picture);
    pieces.clear();
    progress = 0;
    if (!found) return false;
    Size size = getFrame()->getSize();
    Vec2 middle(size.width / 2, size.height / 2);
    for (float y = 0; y < size.height; y += edge) {
        for (float x = 0; x < size.width; x += edge) {
            Rect part(x, y, std::min(edge, size.width - x), std::min(edge, size.height - y));
            // Away from the middle, each at a pace of its own, and down a little at last.
            Vec2 outwards = Vec2(part.getMidX(), part.getMidY()) - middle;
            Vec2 way =
                outwards * Random::look(0.7f, 2.4f) + Vec2(Random::look(-30, 30), Random::look(-70, 30));
            pieces.push_back({part, way, Random::look(-270, 270)});
        }
    }
    return true;
}

void ShatterSprite::draw(Renderer& renderer, const DrawState& state) {
    SpriteFrame* frame = getFrame();
    if (!frame || !frame->getTexture() || progress >= 1) return;
    float flown = 1 - (1 - progress) * (1 - progress);  // fast at first
    Color4B color = state.tint;
    color.a = static_cast<uint8_t>(std::lround(255 * (1 - progress)));
    Size size = frame->getSize();
    Vec2 upperLeft = frame->getUpperLeft(), span = frame->getLowerRight() - upperLeft;

    std::vector<Vertex> corners(pieces.size() * 4);
    Vertex* out = corners.data();
    for (const Piece& piece : pieces) {
        const Rect& part = piece.part;
        Vec2 place = Vec2(part.getMidX(), part.getMidY()) + piece.way * flown;
        Affine turned = state.place * placeAt(place, piece.turn * flown);
        auto inTexture = [&](float x, float y) {
            return upperLeft + Vec2(x / size.width * span.x, (1 - y / size.height) * span.y);
        };
        writeQuad(out, turned,
                  {-part.size.width / 2, -part.size.height / 2, part.size.width, part.size.height}, color,
                  inTexture(part.getMinX(), part.getMaxY()), inTexture(part.getMaxX(), part.getMinY()));
        out += 4;
    }
    renderer.quads(corners, {frame->getTexture(), getBlendFunc(), getShader()});
}

ShatterAction* ShatterAction::create(float seconds) {
    return makeAction<ShatterAction>(seconds);
}

Action* ShatterAction::clone() const {
    return create(getDuration());
}

void ShatterAction::startWithTarget(Node* node) {
    ActionInterval::startWithTarget(node);
    if (auto* sprite = dynamic_cast<ShatterSprite*>(node)) sprite->progress = 0;
}

void ShatterAction::update(float progress) {
    if (auto* sprite = dynamic_cast<ShatterSprite*>(getTarget())) sprite->progress = progress;
}

}  // namespace engine
