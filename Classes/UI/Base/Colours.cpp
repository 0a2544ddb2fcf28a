// The part of `UIBaseLayer` that changes a node together with everything below it: greying out, colouring,
// fading.

#include "UI/UIBaseLayer.h"
#include "engine/base/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/render/ShaderProgram.h"
#include "engine/scene/Actions.h"
#include "engine/ui/ImageView.h"

namespace {

// The look of locked things: a light, bluish, slightly transparent grey.
constexpr const char* greyFragments = R"(
precision mediump float;
void main() {
    vec4 c = colour * texture2D(picture, coordinate);
    float grey = dot(c.rgb, vec3(0.630, 0.570, 0.650));
    gl_FragColor = vec4(vec3(0.490, 0.600, 0.695) * grey, 0.8 * c.a);
}
)";

void greyBelow(Node* node, ShaderProgram* program) {
    for (Node* child : node->getChildren()) {
        greyBelow(child, program);
        if (dynamic_cast<ImageView*>(child) || dynamic_cast<Sprite*>(child)) child->setShader(program);
    }
}

}  // namespace

void UIBaseLayer::nodeColorToGrey(Node* node) {
    auto* program = ShaderProgram::create(greyFragments);
    if (int error = glError()) {
        log("OpenGL error 0x%04X in %s %s %d\n", error, __FILE__, "nodeColorToGrey", __LINE__);
    }
    greyBelow(node, program);
}

void UIBaseLayer::shaderColor(Node* node, Color3B color) {
    for (Node* child : node->getChildren()) {
        child->setColor(color);
        shaderColor(child, color);
    }
}

// Fades in the node's descendants, but not the node itself. Its children take `seconds`, all others a fixed
// time.
void UIBaseLayer::fadeInAction(Node* node, float seconds) {
    constexpr float secondsForGrandchildren = 0.2f;
    for (Node* child : node->getChildren()) {
        child->setOpacity(0);
        child->runAction(fadeIn(seconds));
        fadeInAction(child, secondsForGrandchildren);
    }
}

// Fades out the node and everything below it.
void UIBaseLayer::fadeOutAction(Node* node, float seconds) {
    node->runAction(fadeOut(seconds));
    for (Node* child : node->getChildren()) fadeOutAction(child, seconds);
}
