// Draws its children only inside the shape of another node, the stencil, or only outside of it. If there is
// no stencil, the shape is empty.
#include "engine/draw/ClippingNode.h"

#include "engine/render/Renderer.h"

namespace engine {

ClippingNode::ClippingNode() {
    setTintsChildren(true);
}

ClippingNode* ClippingNode::create(Node* stencil) {
    auto* node = make<ClippingNode>();
    node->setStencil(stencil);
    return node;
}

// The old stencil keeps its actions, so they continue if it is used again. Each call of `onExit` or `onEnter`
// may remove this node or the stencil, so check the conditions again.
void ClippingNode::setStencil(Node* value) {
    if (value == stencil) return;
    RefPtr<Node> self(this);
    if (isRunning() && ownsStencil()) stencil->onExit();
    stencil = value;
    if (isRunning() && ownsStencil()) stencil->onEnter();
    if (isRunning() && ownsStencil() && hasTransitionFinished()) stencil->onEnterTransitionDidFinish();
}

// A stencil with a parent of its own receives its scene events from that parent.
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

void ClippingNode::visit(Renderer& renderer, const DrawState& parentState) {
    if (!isVisible()) return;
    auto drawStencil = [&] {
        DrawState state = stateInside(parentState);
        state.tint = Color4B(255, 255, 255, 255);  // a transparent node must not change the stencil's shape
        if (stencil) stencil->visit(renderer, state);
    };
    auto drawContent = [&] { Node::visit(renderer, parentState); };
    renderer.clip(showsOutside, alphaThreshold, drawStencil, drawContent);
}

}  // namespace engine
