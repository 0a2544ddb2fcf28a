#pragma once

#include "Parse/GameRecords.h"
#include "UI/Team/ResultLayer.h"

// The result screen after a victory. It shows rewards that fly in and new cards, or the player's new stars
// and chest from the ladder.
class WinLayer : public ResultLayer {
public:
    static WinLayer* create();
    bool init() override;

    void initWinLayer(bool animate);
    void rewardShow(bool animate);  // shows new cards in a pop-up, all other rewards on this screen
    void showLevelUp(Ref*);         // despite its name, only notes that the player has seen all rewards

private:
    void build(bool animate) override { initWinLayer(animate); }
    bool hasMoreToShow() const override { return areAwardsPending || chest; }
    void addAwards(bool animate);
    Node* addAward(const itemMap& item, Node* place);
    void showNewCards(const std::vector<itemMap>& cards);
    static void flyIn(Node* award, float delaySeconds);
    void addArenaPanel(bool animate);

    // --- WinLadder.cpp
    void fillLadderPanel(Node* panel, bool animate) override;
    static void makeRoomForTokens(Node* panel);
    void onNewStandingShown() override;
    void chestLanded(Ref*);
    void showChestPicture();

    bool areAwardsPending = false;  // the rewards are still flying in, or the player is looking at new cards
    bool hasChestLanded = false;
    WeakPtr<Node> chest;  // flies to its place on the ladder panel
};
