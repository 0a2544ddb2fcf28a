#pragma once

#include "Parse/GameRecords.h"
#include "UI/Team/ResultLayer.h"

// What a victory brings: awards that fly in, new cards, stars on the ladder and its chest.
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
    static void makeRoomForTokens(Node* panel);
    void standingReached() override;
    void chestLanded(Ref*);
    void addAwards(bool animate);
    void addAward(const itemMap& item, Node* place, float after, bool animate);

    bool isCardPending = false;
    bool hasChestLanded = false;
    WeakPtr<Node> chest;  // on its way to its place
};
