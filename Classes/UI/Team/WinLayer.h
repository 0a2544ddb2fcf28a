#pragma once

#include "Parse/GameRecords.h"
#include "UI/Team/ResultLayer.h"

// The result screen after a victory. It shows rewards that fly in, new cards, and the player's new stars and
// chest from the ladder.
class WinLayer : public ResultLayer {
public:
    static WinLayer* create();
    bool init() override;

    void initWinLayer(bool animate);
    void rewardShow(bool animate);
    void showLevelUp(Ref*);

private:
    void build(bool animate) override { initWinLayer(animate); }
    bool isBusy() const override { return isCardPending || chest; }
    void fillLadderPanel(Node* panel) override;
    static void moveApart(Node* panel);
    void standingReached() override;
    void chestLanded(Ref*);
    void addAwards(bool animate);
    void addAward(const itemMap& item, Node* place, float delaySeconds, bool animate);

    bool isCardPending = false;
    bool hasChestLanded = false;
    WeakPtr<Node> chest;  // the chest while it is being shown
};
