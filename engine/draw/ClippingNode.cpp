#include "engine/draw/ClippingNode.h"

#include "engine/render/Renderer.h"

namespace engine {

ClippingNode::ClippingNode() {
    handDownTint(true);
}

ClippingNode* ClippingNode::create(Node* stencil) {
    auto* node = make<ClippingNode>();
    node->setStencil(stencil);
    return node;
}

void ClippingNode::setStencil(Node* value) {
    if (value == stencil) return;
    RefPtr<Node> self(this);  // the hooks may let go of it
    if (isRunning() && ownsStencil()) stencil->onExit();
    stencil = value;
    if (isRunning() && ownsStencil()) {
        stencil->onEnter();
        stencil->onEnterTransitionDidFinish();
    }
}

// A stencil that hangs in the tree itself gets its hooks there.
bool ClippingNode::ownsStencil() const {
    return stencil && !stencil->getParent();
}

void ClippingNode::onEnter() {
    Node::onEnter();
    if (ownsStencil()) stencil->onEnter();
}

void ClippingNode::onEnterTransitionDidFinish() {
    Node::onEnterTransitionDidFinish();
    if (ownsStencil()) stencil->onEnterTransitionDidFinish();
}

void ClippingNode::onExit() {
    if (ownsStencil()) stencil->onExit();
    Node::onExit();
}

void ClippingNode::cleanup() {
    if (ownsStencil()) stencil->cleanup();
    Node::cleanup();
}

void ClippingNode::visit(Renderer& renderer, const DrawState& above) {
    if (!isVisible()) return;
    renderer.clip(
        inverted, threshold,
        [&] {
            if (!stencil) return;
            // The stencil lies in this node's coordinates and has its own opacity, whatever fades above it.
            DrawState own = stateBelow(above);
            own.tint = Color4B();
            stencil->visit(renderer, own);
        },
        [&] { Node::visit(renderer, above); });
}

}  // namespace engine
