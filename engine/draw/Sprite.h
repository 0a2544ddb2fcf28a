#pragma once

#include <string>

#include "engine/render/FrameCache.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// Shows a picture: a frame of a loaded sprite sheet, or a file.
class Sprite : public Node {
public:
    static Sprite* create();
    static Sprite* create(const std::string& picture);  // never null; empty if the picture is missing
    static Sprite* createWithFrame(SpriteFrame*);
    Sprite();

    bool init() override { return true; }
    bool initWithPicture(const std::string& picture);  // false if it is missing

    // Changes the picture and the content size. Returns false and keeps the old picture if the new one is
    // missing.
    bool setPicture(const std::string& picture);
    void setFrame(SpriteFrame*);
    SpriteFrame* getFrame() const { return frame; }

    // Mirrors the picture without changing the scale.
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
