#pragma once

#include <optional>
#include <string>

#include "UI/Team/ExpBar.h"
#include "UI/Team/Standing.h"
#include "UI/UIBaseLayer.h"

// The base class of the result screens after a battle. They show the result, the rewards and the player's
// experience in front of the last picture of the battle.
//
// The parts of the screen appear one after the other: the panels, the stars of the ladder, new cards and
// chests, and finally a new level. A tap shows all panels and stars at once, and the next tap leaves the
// screen. The player cannot leave before the cards, the chest and the new level have been shown.
class ResultLayer : public UIBaseLayer {
public:
    void onExit() override;
    bool delaysRewards() const override;

protected:
    // The differences between a victory and a defeat.
    struct Look {
        const char *sound, *playerPanel, *titleKey, *ladderPanel;
        float playerPanelFrames;        // the last frame of the animation of the player's panel
        float secondsUntilLadderStars;  // until the stars of the ladder change
        bool isVictory;
    };
    static constexpr float secondsUntilPanel = 2.7f;  // until the panel with the result appears

    void open(const Look& kind);
    // Adds all parts of the screen. Called when the screen opens and, if the player skips the animation,
    // again with `animate` false.
    virtual void build(bool animate) = 0;
    virtual bool isBusy() const { return false; }  // true until all cards and chests have been shown
    bool mayLeave() const;
    bool skipAnimation();     // shows everything at once; false if everything has been shown already
    void leaveTo(int stage);  // opens the loading screen and then this stage

    // --- Parts of the screen
    Node* addBackdrop();
    Node* placeOf(const char* name) const;  // a node of the backdrop that marks the position of another part
    void placeAt(const char* place, Node* part) const;
    void addPlayerPanel(bool animate);
    Node* addResultPanel(const std::string& layout, bool animate);
    void addLadderPanel(bool animate);
    virtual void fillLadderPanel(Node* panel, bool animate) = 0;
    virtual void onNewStandingShown() {}  // the badge shows the new standing on the ladder
    // Shows the tokens that the player's city has earned in a duel. Returns false if there are none.
    static bool showCityTokens(Node* ladderPanel, const std::string& words);
    static void fadeInLater(Node* node, float delaySeconds);

private:
    // --- ResultLayer.cpp
    void playMusic();
    void listenToTouches();
    bool isAnimating() const;  // true until everything has been shown
    bool isSettled() const;    // the same, but ignores the panels that appear first
    void showNewLevelWhenReady(float);

    // --- ResultPanels.cpp
    void slidePlayerPanel(Node* panel, Node* ground);
    void glowBehindPlayer();
    void startExp();
    void riseExp(float);
    void pauseAtFullBar();
    void showExp();

    // --- ResultLadder.cpp
    void stepStars(float);
    void showStanding(StarStep step);
    void playStep(StarStep step, Node* changedStar);
    void flyInStar(Node* darkStar);

    // --- ResultLeaving.cpp
    void leave();
    void leaveNoviceBattle();
    std::optional<int> finishFight();
    void refused(Ref*);

    Look look{};
    std::string musicOfFight;
    std::optional<ExpBar> exp;
    Standing shown, target;
    WeakPtr<Node> backdrop, expPanel, ladderPanel, badge, levelUp;

    bool isEntryOver = false;     // all panels are visible
    bool areStarsMoving = false;  // the stars of the ladder still have to change; the player cannot leave
    bool arePopupsHeld = false;   // the same, but for half a second longer, so that no pop-up hides the badge
    bool isLevelUpPending = false;  // the new level has not been shown yet
    bool wasIdleAtTouch = false;    // everything had been shown when the current touch began
    bool isLeaving = false;         // the next screen is being requested or opened
};
