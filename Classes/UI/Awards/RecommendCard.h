#pragma once

#include <array>

#include "UI/UIBaseLayer.h"

// The offer after an arena run: the player can buy the cards that they have borrowed for it, all for one
// price. The offer exists while `CGameData::recommendCardPrice` is above 0.
class RecommendCard : public UIBaseLayer {
public:
    static RecommendCard* create();
    bool init() override;

private:
    void addKapai();   // the offered cards
    void showOwned();  // the player's diamonds, and a badge on cards that they already have
    static Node* createOwnedBadge(Node* place);
    size_t cardCount() const;
    Node* cardPlace(size_t card) const;
    void askToBuy();
    void backTip(Ref*);   // the player has confirmed the purchase
    void hasOKBuy(Ref*);  // the server has sold the cards
    void leave();

    WeakPtr<Node> layout;
    std::array<WeakPtr<Node>, 4> badges;  // one per card; null unless the player owns it
    WeakPtr<Widget> buyButton;
};
