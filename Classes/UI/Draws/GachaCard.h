#pragma once

#include <array>
#include <initializer_list>

#include "UI/UIBaseLayer.h"

// The screen for card packs. The player buys packs on the left, drags one onto the circle on the right, and
// sees its cards in `showCardslayer`.
//
// From the moment a pack is in the circle until the player has taken its cards, the screen is locked: the
// player can neither buy anything nor leave.
class GachaCard : public UIBaseLayer {
public:
    static GachaCard* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

private:
    enum Kind { Coin, Diamond };  // the currency for which the pack is sold
    // The animations around the circle.
    enum Effect {
        Mist,      // while a pack is dragged
        MoreMist,  // starts a little later
        Circle,    // always there
        Opens,     // the pack opens
        Works,     // while the server draws the cards
    };
    // The packs of one kind. There are two pictures at the same place: the player drags the upper one, and
    // the lower one stays.
    struct Pack {
        Kind kind = Coin;
        WeakPtr<Node> upper, lower;
        WeakPtr<Node> count;
        WeakPtr<Node> buyHint;  // a light that invites the player to buy a pack if they have none
        Vec2 home;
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
    void flyBack();
    void dropIntoCircle();
    void putBack();
    void open(Kind kind);
    void Getcards(Ref*);  // the server has drawn the cards
    void refused(Ref*);
    void revealClosed(Ref*);
    void removeEffectBack(Ref*);  // the player has taken the cards, or there were none
    void clearCircle();
    static Size sizeOf(const Pack& pack);
    Spine* effectShow(Effect kind);
    void showMist(Effect mist, float delaySeconds);
    void removeEffects(std::initializer_list<Effect> kinds);

    std::array<Pack, 2> packs;
    WeakPtr<Node> rightPanel;
    WeakPtr<Node> openingPack;  // the picture in the circle
    std::array<WeakPtr<Spine>, Works + 1> effects;
    Vec2 circlePlace;  // where a pack lands in the circle, in screen coordinates
    // The player can drag a pack or leave the screen only while the phase is `Idle`.
    enum class Phase { Idle, Dragging, FlyingBack, Opening, Leaving };
    Phase phase = Phase::Idle;
    RefPtr<Touch> dragTouch;  // null if no finger holds a pack
    Pack* dragged = nullptr;  // stays set while the pack flies back or lands in the circle
};

// Starts the next step of the guide for card packs. Ignored if this guide is not running.
void continueDrawGuide();
