#pragma once

#include "UI/UIBaseLayer.h"

// Offers the cards that the player has borrowed for an arena run. They can buy all of them for one price.
class RecommendCard : public UIBaseLayer {
public:
    static RecommendCard* create();
    bool init() override;

private:
    void addKapai();   // the offered cards
    void showOwned();  // the player's diamonds, and a badge on cards that they already have
    static void addOwnedBadge(Node* place);
    void ask();
    void backTip(Ref*);   // the player has confirmed the purchase
    void hasOKBuy(Ref*);  // the server has confirmed it, too
    void leave();

    WeakPtr<Node> layout;
    WeakPtr<Widget> buyButton;
};
