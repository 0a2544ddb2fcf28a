#pragma once

#include "UI/Team/ResultLayer.h"

// The result screen after a defeat. Its buttons lead to the card packs and to the collection, where the
// player can get new cards and upgrade their own.
class LoseLayer : public ResultLayer {
public:
    static LoseLayer* create();
    bool init() override;

    void initLoseLayer(bool animate);
    void menuCallback(Ref* sender);

private:
    void build(bool animate) override { initLoseLayer(animate); }
    void fillLadderPanel(Node* panel, bool animate) override;
    void addArenaPanel(bool animate);
    void addHelpPanel(bool animate);
    void bindHelp(Node* panel, bool animate);

    WeakPtr<Node> chosenButton;
};
