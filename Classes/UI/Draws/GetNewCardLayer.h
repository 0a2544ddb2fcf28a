#pragma once

#include <vector>

#include "Parse/GameRecords.h"
#include "UI/Draws/CardReveal.h"

// Shows cards that the player has just won, one after the other: the back trembles, bursts and turns over.
// Its end is told by a message: after a battle "cmd_showuserlevelup", after a summoning "removecardmore".
class GetNewCardLayer : public CardReveal {
public:
    static GetNewCardLayer* create(const std::vector<itemMap>& cards, bool award);  // null without cards
    using Layer::init;
    bool init(const std::vector<itemMap>& cards, bool award);
    void menuCallback(Ref* sender);

    // All that he has won at once, each thing told once: the cards by themselves, over a list of the rest.
    static void showAward(UIBaseLayer* screen, const std::vector<itemMap>& award, Callback seen);

private:
    void addCard();
    void turnOver(Node* back);
    void next();

    std::vector<itemMap> waiting;  // the first is the one on show
    bool isAward = true;
    WeakPtr<Node> dimmer, card, button;
    Vec2 origin;  // of the cards
};
