// A node that shows one picture.
#include "engine/draw/Sprite.h"

#include "engine/draw/Quad.h"

namespace engine {

Sprite::Sprite() {
    setAnchorPoint({0.5f, 0.5f});
    setTintsChildren(true);
}

Sprite* Sprite::create() {
    return make<Sprite>();
}

Sprite* Sprite::create(const std::string& picture) {
    Sprite* sprite = create();
    sprite->setPicture(picture);
    return sprite;
}

Sprite* Sprite::createWithFrame(SpriteFrame* frame) {
    Sprite* sprite = create();
    sprite->setFrame(frame);
    return sprite;
}

// A missing picture gives false but does not empty the sprite: `setPicture` leaves the frame as it
// was, so a second call with a wrong name still shows the earlier picture.
bool Sprite::initWithPicture(const std::string& picture) {
    return init() && setPicture(picture);
}

// If there is no such picture, the sprite keeps the old one.
bool Sprite::setPicture(const std::string& picture) {
    SpriteFrame* found = findPicture(picture);
    if (found) setFrame(found);
    return found != nullptr;
}

// Null removes the picture: the content size becomes zero and `draw` returns early.
void Sprite::setFrame(SpriteFrame* value) {
    frame = value;
    setContentSize(value ? value->getSize() : Size());
}

void Sprite::draw(Renderer& renderer, const DrawState& state) {
    if (!frame || !frame->getTexture()) return;
    const TextureArea& area = frame->getArea();
    Vertex corners[4];
    // The rectangle takes its size from the frame, not from the content size, so changing only the
    // latter does not stretch the picture. Flipping changes just the texture area, and the corners
    // stay in place.
    writeQuad(corners, state.transform, {{}, frame->getSize()}, state.tint,
              flippedX ? area.flippedX() : area);
    renderer.quads(corners, {.texture = frame->getTexture(), .blend = blend, .program = getShader()});
}

}  // namespace engine
