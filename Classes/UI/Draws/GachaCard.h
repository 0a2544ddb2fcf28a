#pragma once

#include <array>

#include "UI/UIBaseLayer.h"

// The screen for card packs. The player buys packs on the left, drags one onto the circle on the right, and
// sees its cards in `showCardslayer`.
//
// From the moment a pack is in the circle until the player has taken its cards, the screen is locked.
class GachaCard : public UIBaseLayer {
public:
    static GachaCard* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

private:
    enum Kind { Coin, Diamond, None = -1 };
    // The animations around the circle.
    enum Effect {
        Mist,      // while a pack is dragged
        MoreMist,  // starts a little later
        Circle,    // always there
        Opens,     // the pack opens
        Works,     // while the server draws the cards
    };
    // The packs of one kind. Two pictures lie on top of each other, so that one stays when the other is
    // dragged.
    struct Pack {
        WeakPtr<Node> upper, lower;
        WeakPtr<Node> count;
        WeakPtr<Node> buyHint;  // a light on the pictures while the player has no such pack
        Vec2 home;
    };

    bool isShowingGain() const override { return isLocked || UIBaseLayer::isShowingGain(); }
    void addRight(Vec2 place);
    void addLeft(Vec2 place);
    void addTop(Vec2 place);
    void addPack(Kind kind, Vec2 home, Vec2 countPlace);
    void updataMoneyAndItem(Ref* bought);
    void buy(Kind kind);
    void leave();
    void exitCb(Ref*);
    int owned(Kind kind) const;

    // --- PackDrag.cpp
    void setlisten();
    bool touchBegan(Touch* touch);
    void touchEnded(Vec2 place);
    void flyBack();
    void dropIntoCircle();
    void putBack();
    void open(Kind kind);
    void Getcards(Ref*);
    void refused(Ref*);
    void revealClosed(Ref*);
    void removeEffectBack(Ref*);
    void clearCircle();
    Size sizeOfPack(Kind kind) const;
    Spine* effectShow(Effect kind);

    std::array<Pack, 2> packs;
    WeakPtr<Node> rightPanel;
    WeakPtr<Node> openingPack;  // the picture in the circle
    std::array<WeakPtr<Spine>, Works + 1> effects;
    Vec2 circlePlace;  // the lower left corner of the area for packs, on the screen
    RefPtr<Touch> dragTouch;
    Kind dragged = None;
    bool isTouchable = true;
    bool isLocked = false;
};
