#pragma once

#include "engine/scene/Node.h"

namespace engine {

// Shows its children only where its stencil is, or, inverted, only where it is not.
//
// Without a threshold the stencil counts by its shape, even at opacity 0; with one, only pixels of more
// alpha do. An empty stencil shows nothing; inverted, everything. Touches are not clipped.
class ClippingNode : public Node {
public:
    static ClippingNode* create(Node* stencil = nullptr);
    ClippingNode();

    void setStencil(Node*);
    void setInverted(bool on) { inverted = on; }
    void setAlphaThreshold(float alpha) { threshold = alpha; }

    void onEnter() override;
    void onEnterTransitionDidFinish() override;
    void onExit() override;
    void cleanup() override;
    void visit(Renderer&, const DrawState&) override;

private:
    bool ownsStencil() const;
    RefPtr<Node> stencil;
    bool inverted = false;
    float threshold = 0;
};

}  // namespace engine
