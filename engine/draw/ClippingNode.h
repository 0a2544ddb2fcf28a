#pragma once

#include "engine/scene/Node.h"

namespace engine {

// Shows its children only where its stencil is, or, if inverted, only where the stencil is not. A stencil
// that draws nothing hides all children, or none if inverted. Touches are not clipped.
class ClippingNode : public Node {
public:
    static ClippingNode* create(Node* stencil = nullptr);
    ClippingNode();

    void setStencil(Node*);
    void setInverted(bool on) { showsOutside = on; }
    // If the threshold is 0, the whole shape of the stencil counts, even if it is transparent. Otherwise,
    // only pixels with an alpha (0 to 1) above the threshold count.
    void setAlphaThreshold(float alpha) { alphaThreshold = alpha; }

    void onEnter() override;
    void onEnterTransitionDidFinish() override;
    void onExit() override;
    void cleanup() override;
    void visit(Renderer&, const DrawState&) override;

private:
    bool ownsStencil() const;
    RefPtr<Node> stencil;
    bool showsOutside = false;
    float alphaThreshold = 0;
};

}  // namespace engine
