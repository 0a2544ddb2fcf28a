#pragma once

#include "UI/UIBaseLayer.h"

// Searches for an opponent, shows them and opens the battle. If the player stops the search, they return to
// the team screen.
//
// On the ladder, the computer steps in if no opponent is found. If there are no other players (`isAlone`), it
// steps in much earlier, but not while the player is reading the rules. Hosts can switch off duels against
// the computer: if "pvp_bot_wait_seconds" in their table is below -1 or above 61, it never steps in.
//
// If the screen closes without a battle, it resets the duel's flags in the game state.
class pvpWaitLayer : public UIBaseLayer {
public:
    static inline bool isAlone = false;  // the host has started a server only for this player

    static pvpWaitLayer* create();
    bool init() override;
    void onExit() override;

private:
    enum Button { Back = 0, Rules = 2 };
    enum class Phase {
        Searching,
        Found,  // an opponent has been found, so the battle follows this screen
        Over    // the player has stopped the search, or the connection has been lost
    };

    void searchPlayer();
    void addPanels();
    void addGround();
    void addPlayers();
    void addBar();
    Node* addPlayerPanel(const char* file, const Master* player, Vec2 place);

    void updataWaitTime(float);  // runs every second
    void replaceMissingPlayer();
    void askForComputer();
    void menuCallback(Ref* sender);

    void readyToFight(Ref*);
    void readyFightHideBack(Ref*);  // an opponent is about to be shown
    void searchGoesOn(Ref*);        // the opponent has left before the battle
    void waitStop(Ref*);
    void refused(Ref*);
    void enableRules(bool isOn);
    void exitCb(Ref*);
    void openBattle();
    void returnToTeam();

    WeakPtr<Node> ground, m_enemyAnchor, m_timeText;
    WeakPtr<Node> unknownOpponent;  // a black portrait, until an opponent has been found
    WeakPtr<Widget> m_backBtn, m_explainBtn;
    WeakPtr<Node> rules;  // the page with the rules, while it is open
    Phase phase = Phase::Searching;
    int m_waitSeconds = 0;
    int m_botWaitTime = 0;  // at this second of each minute, the computer is requested as the opponent
};
