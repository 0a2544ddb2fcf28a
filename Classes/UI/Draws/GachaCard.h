#pragma once

#include <array>

#include "UI/Draws/PackCircle.h"

// The screen for card packs. The player buys packs on the left, drags one onto the circle on the right, and
// sees its cards in `showCardslayer`.
//
// The member `phase` decides what the player can do. From the moment a pack is in the circle until the player
// has taken its cards, the screen is locked: the player can neither buy anything nor leave.
class GachaCard : public PackCircle {
public:
    static GachaCard* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

private:
    enum Kind { Coin, Diamond };  // the currency for which the pack is sold
    // The packs of one kind. There are two pictures at the same place: the player drags the upper one, and
    // the lower one stays.
    struct Pack {
        Kind kind = Coin;
        WeakPtr<Node> upper, lower;
        WeakPtr<Node> count;
        WeakPtr<Node> buyHint;  // a light that invites the player to buy a pack if they have none
        Vec2 home;
    };
    // A finger that holds a pack.
    struct Drag {
        RefPtr<Touch> touch;
        Pack* pack = nullptr;
    };
    enum class Phase {
        Idle,        // the player can drag a pack or leave; all other phases prevent this
        Dragging,    // until the finger is lifted
        FlyingBack,  // the pack has been dropped outside the circle
        Opening,     // until the player has taken the cards, or until the server has refused to draw them
        Leaving      // the panels are sliding out
    };

    bool delaysRewards() const override { return isLocked() || UIBaseLayer::delaysRewards(); }
    void addRight(Vec2 place);
    void addLeft(Vec2 place);
    void addTop(Vec2 place);
    void addPack(Kind kind, Vec2 home, Vec2 countPlace);
    void showPacks();
    void updataMoneyAndItem(Ref*);  // the player has bought packs
    void buy(Kind kind);
    void buyForGold();
    void buyForDiamonds();
    void leave();
    void exitCb(Ref*);
    void enableBuyHint(Pack& pack, bool isOn);
    int owned(Kind kind) const;
    bool isLocked() const { return phase == Phase::Opening || phase == Phase::Leaving; }

    // --- PackDrag.cpp
    void setlisten();  // starts to receive touches
    Pack* packAt(Vec2 place);
    void touchBegan(Touch* touch);
    void touchEnded(Vec2 place);
    const Pack& endDrag();  // returns the pack that the finger has held
    void flyBack(const Pack& pack);
    void dropIntoCircle(const Pack& pack);
    static void putBack(const Pack& pack);
    void open(Kind kind);
    void Getcards(Ref*);  // the server has drawn the cards
    void refused(Ref*);
    void revealClosed(Ref*);
    void removeEffectBack(Ref*);  // the player has taken the cards, or there were none
    static Size sizeOf(const Pack& pack);

    std::array<Pack, 2> packs;
    Vec2 circlePlace;  // where a pack lands in the circle, in screen coordinates
    Phase phase = Phase::Idle;
    Drag drag;  // empty unless the phase is `Dragging`
};

// Starts the next step of the guide for card packs. Ignored if this guide is not running.
void continueDrawGuide();
