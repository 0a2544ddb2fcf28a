#pragma once

#include <optional>
#include <string>

#include "engine/render/FrameCache.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

// The widths of a picture's edges that are not stretched, in points.
struct Margins {
    float left = 0, top = 0, right = 0, bottom = 0;
};

// A picture whose middle is stretched while its corners keep their size, for example a frame or a button.
//
// By default, each margin is a third of the picture. If all margins are 0, the whole picture is stretched.
class NineSlice : public Node {
public:
    static NineSlice* create();
    static NineSlice* create(const std::string& picture, std::optional<Margins> margins = std::nullopt);
    NineSlice();

    // Both keep the content size. `setPicture` returns false and keeps the old picture if the new one is
    // missing.
    bool setPicture(const std::string& picture);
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
