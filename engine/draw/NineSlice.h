#pragma once

#include <optional>
#include <string>

#include "engine/render/FrameCache.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// What does not stretch at the four sides of a picture, in points.
struct Margins {
    float left = 0, top = 0, right = 0, bottom = 0;
};

// A picture that grows in its middle and keeps its corners. Unless given, the margins are a third of the
// picture. Without any (all 0) the whole picture stretches.
class NineSlice : public Node {
public:
    static NineSlice* create();
    static NineSlice* create(const std::string& picture, std::optional<Margins> margins = std::nullopt);
    NineSlice();

    bool setPicture(const std::string& picture);  // keeps the content size; false leaves the old picture
    void setFrame(SpriteFrame*);
    SpriteFrame* getFrame() const { return frame; }
    void setMargins(std::optional<Margins> value) { margins = value; }
    void setPreferredSize(Size size) { setContentSize(size); }
    void setFlippedX(bool on) { flippedX = on; }
    void setBlendFunc(BlendFunc func) { blend = func; }

    void draw(Renderer&, const DrawState&) override;

private:
    RefPtr<SpriteFrame> frame;
    std::optional<Margins> margins;
    BlendFunc blend;
    bool flippedX = false;
};

}  // namespace engine
