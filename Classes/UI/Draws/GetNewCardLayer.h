#pragma once

#include <vector>

#include "Parse/GameRecords.h"
#include "UI/Draws/CardReveal.h"

// Shows cards that the player has just won, one after the other: each card, face down, trembles, flashes and
// turns over. After the last card this screen posts "cmd_showuserlevelup" if the cards were an award, or
// "removecardmore" if the player has summoned them. Then it calls the callback of the screen that opened it.
class GetNewCardLayer : public CardReveal {
public:
    enum Source { Award, Summoned };
    static GetNewCardLayer* create(const std::vector<itemMap>& cards, Source source);  // null without cards
    // For apps that use the game as a library.
    static GetNewCardLayer* create(const std::vector<itemMap>& cards, bool isAward);
    using Layer::init;
    bool init(const std::vector<itemMap>& cards, Source source);
    void menuCallback(Ref*);

    // Shows an award that may contain cards: first this screen with the cards, then a list of the other
    // items. `seen` is called once, after everything has been shown.
    static void showAward(UIBaseLayer* screen, const std::vector<itemMap>& award, Callback seen);

private:
    void addCard();
    void turnOver(Node* back);
    void next();

    std::vector<itemMap> cards;  // the first one is visible, the others follow
    Source source = Award;
    WeakPtr<Node> dimmer, card, button;
    Vec2 origin;  // of the card's layout
};
