#pragma once

#include <optional>
#include <string>

#include "UI/Team/ResultRules.h"
#include "UI/UIBaseLayer.h"

// What follows a battle, over its last picture: how it went, what it brings, and the player's experience.
//
// The screen comes in slowly; a touch in the first three seconds, or before the ladder's star stands, shows
// it at once, a later one leaves it. Nobody goes before new cards, a chest and a gained level have been
// shown.
class ResultLayer : public UIBaseLayer {
public:
    void onExit() override;
    bool isShowingGain() const override;

protected:
    // How a victory and a defeat differ.
    struct Look {
        const char *sound, *playerPanel, *titleKey, *ladderPanel;
        float lastFrame;   // of the player's panel
        float starsAfter;  // seconds
        bool isVictory;
    };
    void open(const Look& look);
    virtual void build(bool animate) = 0;
    virtual bool isBusy() const { return false; }  // something is still to be shown
    bool mayLeave() const;
    void skipOrLeave();

    // --- Parts of the screen
    Node* addBackdrop();
    void addPlayerPanel(bool animate);
    Node* addPanel(const std::string& layout, bool animate);  // in the middle; returns its widgets' parent
    void addLadderPanel(bool animate);
    virtual void fillLadderPanel(Node*) {}
    virtual void standingReached() {}

    void showLater(Node* node, float after);  // fades it in
    Spine* playOn(Node* node, const char* spine, Vec2 place, bool loops);

    void leaveTo(int stage);  // by way of the loading screen; below 0 the hub
    Node* placeOf(const char* name) const;

    bool isEntryOver = false;

private:
    bool isTelling() const;  // something still comes in, or is to be shown
    void watchLevel(float);
    void riseExp(float);
    void showExp();
    void leave();
    int wayOut();  // the stage that follows this kind of fight
    void refused(Ref*);
    void stepStars(float);
    void drawStanding(StarStep step);
    void drawStars(Node* badge, StarStep step);

    const Look* look = nullptr;
    std::string musicOfFight;
    std::optional<ExpBar> exp;
    bool isLeavingAllowed = true;
    bool isLevelUpPending = false;
    bool isStarAwaited = false;   // until the last one stands at its place
    bool areStarsMoving = false;  // and half a second longer
    bool mayTouchLeave = false;   // nothing was still to be told when the finger came
    Standing shown, target;
    WeakPtr<Node> backdrop, expPanel, ladderPanel, badge, levelUp;
};
