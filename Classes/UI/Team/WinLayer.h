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
    void rewardShow(bool animate);  // new cards get a pop-up, all other rewards a row on this screen
    void showLevelUp(Ref*);         // the player has seen the new cards, so a new level can be shown

private:
    void build(bool animate) override { initWinLayer(animate); }
    bool isBusy() const override { return isCardPending || chest; }
    void fillLadderPanel(Node* panel, bool animate) override;
    static void makeRoomForTokens(Node* panel);
    void standingReached() override;
    void chestLanded(Ref*);
    void addAwards(bool animate);
    void addAward(const itemMap& item, Node* place, float delaySeconds, bool animate);

    bool isCardPending = false;  // there may be new cards that the player has not seen yet
    bool hasChestLanded = false;
    WeakPtr<Node> chest;  // flies to its place on the ladder panel
};
