#pragma once

#include <optional>
#include <string>

#include "UI/Team/ResultRules.h"
#include "UI/UIBaseLayer.h"

// The base class of the result screens after a battle. They show the result, the rewards and the player's
// experience above the last picture of the battle.
//
// The parts of the screen appear one after the other. A tap skips this animation, the next one leaves the
// screen. The player cannot leave before new cards, a chest and a new level have been shown.
class ResultLayer : public UIBaseLayer {
public:
    void onExit() override;
    bool isShowingGain() const override;

protected:
    // The differences between a victory and a defeat.
    struct Look {
        const char *sound, *playerPanel, *titleKey, *ladderPanel;
        float lastFrame;          // of the animation of the player's panel
        float secondsUntilStars;  // until the stars of the ladder change
        bool isVictory;
    };
    void open(const Look& look);
    virtual void build(bool animate) = 0;
    virtual bool isBusy() const { return false; }  // true until all cards and chests have been shown
    bool mayLeave() const;
    void skipOrLeave();

    // --- Parts of the screen
    Node* addBackdrop();
    void addPlayerPanel(bool animate);
    Node* addPanel(const std::string& layout, bool animate);  // adds the panel in the middle of the screen
    void addLadderPanel(bool animate);
    virtual void fillLadderPanel(Node*) {}
    virtual void standingReached() {}  // called when the badge shows the new standing

    void fadeInLater(Node* node, float delaySeconds);
    enum Repeat { Once, Loop };
    Spine* playOn(Node* node, const char* spine, Vec2 place, Repeat repeat = Once);

    void leaveTo(int stage);  // opens the loading screen and then this stage; below 0, the hub
    Node* placeOf(const char* name) const;

    bool isEntryOver = false;

private:
    bool isAnimating() const;  // true until everything has been shown
    void showNewLevel(float);  // waits until nothing else is being shown
    void riseExp(float);
    void showExp();
    void leave();
    int nextStage();  // depends on the kind of battle
    void refused(Ref*);
    void stepStars(float);
    void drawStanding(StarStep step);
    void lightStars(Node* onBadge, StarStep step);

    const Look* look = nullptr;
    std::string musicOfFight;
    std::optional<ExpBar> exp;
    bool isLeavingAllowed = true;
    bool isLevelUpPending = false;
    bool isStarAwaited = false;   // true until the last star has reached its place
    bool areStarsMoving = false;  // true for half a second longer
    bool mayTouchLeave = false;   // everything had been shown when the current touch began
    Standing shown, target;
    WeakPtr<Node> backdrop, expPanel, ladderPanel, badge, levelUp;
};
