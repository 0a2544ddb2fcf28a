#pragma once

#include "UI/Team/ResultLayer.h"

// A defeat, and what would help: new cards, or stronger ones.
class LoseLayer : public ResultLayer {
public:
    static LoseLayer* create();
    bool init() override;

    void initLoseLayer(bool animate);
    void menuCallback(Ref* sender);

private:
    void build(bool animate) override { initLoseLayer(animate); }
    void fillLadderPanel(Node* panel) override;
    void bindHelp(Node* panel, bool animate);

    WeakPtr<Node> lastButton;
};
