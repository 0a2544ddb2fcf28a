#pragma once

#include <optional>
#include <string>

#include "UI/Team/RisingExp.h"
#include "UI/Team/StandingChange.h"
#include "UI/UIBaseLayer.h"

// The base class of the result screens after a battle. In front of the last picture of the battle, they show
// one after the other:
// 1. the panels, which the subclasses add in `build`, with the changes of experience and ladder stars
// 2. new cards and chests, for which the subclasses override `hasMoreToShow`
// 3. the new level, if the player has reached one
//
// A tap during the first step shows all panels and stars in their final places. A tap at the end leaves the
// screen.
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
    // Adds all parts of the screen. Called when the screen opens. If the player skips the animation, all
    // parts are removed, and this is called again with `animate` false.
    virtual void build(bool animate) = 0;
    virtual bool hasMoreToShow() const { return false; }  // true until all cards and chests have been shown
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
    bool isSettled() const;    // false while stars, cards, a chest or a new level have not been shown yet
    bool areStarsMoving() const;
    // True a moment after the stars of the ladder have moved. Until then, no pop-up may hide them.
    bool isStandingSeen() const;
    void showNewLevelWhenReady(float);

    // --- ResultPanels.cpp
    void slidePlayerPanel(Node* panel, Node* ground);
    void glowBehindPlayer(Node* panel) const;

    // --- ResultLeaving.cpp
    void leave();
    void leaveNoviceBattle();
    std::optional<int> finishFight();
    void refused(Ref*);

    Look look{};
    std::string musicOfFight;
    WeakPtr<Node> backdrop, levelUp;
    RefPtr<RisingExp> experienceBar;         // continues to rise when the screen is built again
    WeakPtr<StandingChange> standingChange;  // null after battles that are not on the ladder

    bool isEntryOver = false;       // all panels are visible
    bool isLevelUpPending = false;  // the new level has not been shown yet
    bool wasIdleAtTouch = false;    // everything had been shown when the current touch began
    bool isLeaving = false;         // a tap beside the buttons is opening or requesting the next screen
};
