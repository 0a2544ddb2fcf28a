#pragma once

#include "UI/UIBaseLayer.h"

// After an arena run: the cards that the player had borrowed for it, at a price for all of them.
class RecommendCard : public UIBaseLayer {
public:
    static RecommendCard* create();
    bool init() override;

private:
    void addKapai();
    void showOwned();  // the diamonds, and which of the cards he has
    static void addOwnedBadge(Node* place);
    void ask();
    void backTip(Ref*);  // he really wants them
    void hasOKBuy(Ref*);
    void leave();

    WeakPtr<Node> layout;
    WeakPtr<Widget> buyButton;
};
