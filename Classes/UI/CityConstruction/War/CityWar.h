#pragma once

#include "UI/UIBaseLayer.h"

// The war of the cities: the player's standing, and either the way to an opponent or the one that was found,
// with what is at stake.
//
// Defence team, log, shop and search open over it once its panels have left. Each leads back by asking for
// the stage again, so that the screen is always made from the newest reply.
class CityWar : public UIBaseLayer {
public:
    static CityWar* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

private:
    void initWarUI();  // all of it, anew
    void INITUILayer(Ref*);
    void addTopBar(Node* place);
    void addDownBar(Node* place);
    void addStanding(Node* panel);  // protection, cups, the price of a search
    void addOpponent(Node* place);
    void makeDefenceArmy();
    void showTimes(float);

    void openRules(Node* button);
    void search();
    void leave(void (CityWar::*next)(Ref*));
    void openPopup(Node* popup, int z);

    void LeaveLayer(Ref*);
    void GoToTeamLayer(Ref*);
    void GoToLogLayer(Ref*);
    void GoToShopLayer(Ref*);
    void GoToFight(Ref*);
    void SerachOppentUI(Ref*);
    void DefendLogUI(Ref*);
    void refused(Ref*);

    WeakPtr<Node> content, standing, opponent, middlePanel, downBar;
    WeakPtr<Node> popup;
    bool isUncovered = true;  // nothing was opened yet
    bool isAsking = false;    // for an opponent or the log
};
