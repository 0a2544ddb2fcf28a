#pragma once

#include "UI/UIBaseLayer.h"

// The main screen of the city war. It shows the player's trophies and protection, and either an opponent with
// what the player can win or lose, or a button that searches for an opponent.
//
// The defence team, the log, the shop and the search are pop-ups that open after the panels have slid out. To
// return, a pop-up runs `Stage::CityWar` again. This creates the screen from the latest reply.
class CityWar : public UIBaseLayer {
public:
    static CityWar* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

protected:
    float slidePanelsOut() override;

private:
    static const CityWarAttribute& war();
    static bool hasOpponent();

    // --- CityWarPanels.cpp
    void initWarUI();  // creates all panels again; pointers to the old ones become null
    void addTopBar(Node* place);
    void openRules(Node* button);
    void addDownBar(Node* place);
    void addOwnCity(Node* place);
    void addOpponent(Node* place);
    void addSearchPanel(Node* place);
    void fillOwnPanel(Node* panel);  // the player's trophies and protection, and the price of a search
    void showTimes(float = 0);
    void leaveExpiredOpponent();
    void INITUILayer(Ref*);

    // The panels slide out before anything else opens. They only return if the server refuses the log or the
    // search.
    enum class State {
        ShowsPanels,
        AwaitsLog,
        SearchesOpponent,  // in a pop-up
        ShowsPopup,        // any other pop-up
    };

    void makeDefenceArmy();
    void search();
    void openPopup(Node* popup, State nextState = State::ShowsPopup);
    void DefendLogUI(Ref*);  // the server has sent the log
    void refused(Ref*);

    // --- What follows when the panels have slid out
    void LeaveLayer(Ref*);
    void GoToTeamLayer(Ref*);
    void GoToLogLayer(Ref*);
    void GoToShopLayer(Ref*);
    void GoToFight(Ref*);
    void SerachOppentUI(Ref*);

    WeakPtr<Node> content;  // contains all panels
    // `ownPanel` is on the left or, if there is no opponent, in the middle.
    WeakPtr<Node> ownPanel, opponentPanel, middlePanel, downBar;
    WeakPtr<Node> popup;
    State state = State::ShowsPanels;
};
