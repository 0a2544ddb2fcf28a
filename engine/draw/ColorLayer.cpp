/*
 * Draws a box of one colour as a single quad without a texture. `create` stores the colour and
 * opacity in the node, while `draw` takes its colour from the tint in `state`.
 */
#include "engine/draw/ColorLayer.h"

#include "engine/draw/Quad.h"

namespace engine {

ColorLayer* ColorLayer::create(Color4B color) {
    auto* layer = make<ColorLayer>();
    layer->setColor({color.r, color.g, color.b});
    layer->setOpacity(color.a);
    return layer;
}

ColorLayer* ColorLayer::create(Color4B color, float width, float height) {
    ColorLayer* layer = create(color);
    layer->setContentSize({width, height});
    return layer;
}

void ColorLayer::draw(Renderer& renderer, const DrawState& state) {
    Vertex corners[4];
    writeQuad(corners, state.transform, {{}, getContentSize()}, state.tint, {});
    renderer.quads(corners, {nullptr, blend, getShader()});
}

}  // namespace engine
