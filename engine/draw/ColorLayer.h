#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/Layer.h"

namespace engine {

// A box filled with one colour. Without a width and height, it covers the whole screen.
class ColorLayer : public Layer {
public:
    static ColorLayer* create(Color4B color);
    static ColorLayer* create(Color4B color, float width, float height);

    void setBlendFunc(BlendFunc func) { blend = func; }
    void draw(Renderer&, const DrawState&) override;

private:
    BlendFunc blend;
};

}  // namespace engine
