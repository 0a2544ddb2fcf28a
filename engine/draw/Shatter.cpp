// A sprite that breaks into small squares that fly apart, and the action that plays this.
#include "engine/draw/Shatter.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Random.h"
#include "engine/draw/Quad.h"

namespace engine {
namespace {

constexpr float pieceEdge = 16;  // points

}  // namespace

// If the picture is missing, the sprite is empty.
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
    for (float y = 0; y < size.height; y += pieceEdge) {
        for (float x = 0; x < size.width; x += pieceEdge) {
            Rect part(x, y, std::min(pieceEdge, size.width - x), std::min(pieceEdge, size.height - y));
            // The pieces fly away from the middle, at different speeds, and most of them fall a little.
            const Vec2 outwards = Vec2(part.getMidX(), part.getMidY()) - middle;
            const Vec2 flight = outwards * Random::forEffects(0.7f, 2.4f) +
                                Vec2(Random::forEffects(-30, 30), Random::forEffects(-70, 30));
            pieces.push_back({.part = part, .flight = flight, .turnDegrees = Random::forEffects(-270, 270)});
        }
    }
    return true;
}

void ShatterSprite::draw(Renderer& renderer, const DrawState& state) {
    SpriteFrame* frame = getFrame();
    if (!frame || !frame->getTexture() || progress >= 1) return;
    const float flownPart = 1 - (1 - progress) * (1 - progress);  // fraction of the distance; slows down
    Color4B color = state.tint;
    color.a = static_cast<uint8_t>(std::lround(255 * (1 - progress)));  // ignores the sprite's own opacity
    const Size size = frame->getSize();
    // Converts a point of the picture to a texture coordinate. Textures start at the top.
    auto inTexture = [&](float x, float y) {
        return frame->getArea().at({x / size.width, 1 - y / size.height});
    };

    std::vector<Vertex> corners;
    corners.reserve(pieces.size() * 4);
    for (const Piece& piece : pieces) {
        const Rect& part = piece.part;
        const Vec2 position = Vec2(part.getMidX(), part.getMidY()) + piece.flight * flownPart;
        const Affine transform = state.transform * placeAt(position, piece.turnDegrees * flownPart);
        const Rect boxAroundPosition(Vec2(-part.size.width / 2, -part.size.height / 2), part.size);
        const TextureArea area{.upperLeft = inTexture(part.getMinX(), part.getMaxY()),
                               .lowerRight = inTexture(part.getMaxX(), part.getMinY())};
        addQuad(corners, transform, boxAroundPosition, color, area);
    }
    renderer.quads(corners,
                   {.texture = frame->getTexture(), .blend = getBlendFunc(), .program = getShader()});
}

// --- The action. It has no effect on other nodes than `ShatterSprite`.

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
