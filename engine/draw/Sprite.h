#pragma once

#include <string>

#include "engine/render/FrameCache.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// One picture: a frame of a loaded sheet or a file.
class Sprite : public Node {
public:
    static Sprite* create();
    static Sprite* create(const std::string& picture);  // never null; empty when there is no such picture
    static Sprite* createWithFrame(SpriteFrame*);
    Sprite();

    bool init() override { return true; }
    bool initWithPicture(const std::string& picture);  // whether it was there

    // Changes picture and content size only; false leaves the old picture.
    bool setPicture(const std::string& picture);
    void setFrame(SpriteFrame*);
    SpriteFrame* getFrame() const { return frame; }

    // Mirrored, whatever the scale is.
    bool isFlippedX() const { return flippedX; }
    void setFlippedX(bool on) { flippedX = on; }

    BlendFunc getBlendFunc() const { return blend; }
    void setBlendFunc(BlendFunc func) { blend = func; }

    void draw(Renderer&, const DrawState&) override;

private:
    RefPtr<SpriteFrame> frame;
    BlendFunc blend;
    bool flippedX = false;
};

}  // namespace engine
