#pragma once

#include "UI/UIBaseLayer.h"

// Waits for an opponent, shows him and leads into the battle, or back to the team.
//
// On the ladder a computer steps in when nobody comes. Where nobody can, it does so soon, but not while the
// player reads the rules. Who leaves any other way than into the battle takes the marks of the duel with him.
class pvpWaitLayer : public UIBaseLayer {
public:
    static inline bool isAlone = false;  // at a server that the host has started for this game only

    static pvpWaitLayer* create();
    bool init() override;
    void onExit() override;

private:
    enum Button { Back = 0, Rules = 2 };

    void initCsbAndReqData();
    void beginSearch();
    void addGround();
    void addPlayers();
    void addBar();
    Node* addPerson(const char* file, const Master* person, Vec2 place);

    void updataWaitTime(float);
    void askForComputer();
    void allowRules(bool on);
    void menuCallback(Ref* sender);

    void readyToFight(Ref*);
    void readyFightHideBack(Ref*);
    void searchGoesOn(Ref*);
    void waitStop(Ref*);
    void refused(Ref*);
    void exitCb(Ref*);

    WeakPtr<Node> ground, ownPlace, m_enemyAnchor, m_timeText;
    WeakPtr<Widget> m_backBtn, m_explainBtn;
    WeakPtr<Node> rules;     // while he reads them
    bool m_isReady = false;  // the opponent is here: the battle follows
    int m_waitSeconds = 0;
    int m_botWaitTime = 0;  // of each minute: the second at which the computer is asked
};
