#pragma once

#include <array>

#include "UI/UIBaseLayer.h"

// Card packs: bought at the left, dragged onto the circle at the right, and opened there.
//
// From the moment a pack lies in the circle until its cards have been taken, nothing else can be done.
class GachaCard : public UIBaseLayer {
public:
    static GachaCard* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

private:
    enum Kind { Coin, Diamond, None = -1 };
    // What goes on in the circle.
    enum Effect { Mist, MoreMist, Circle, Opens, Works };
    struct Pack {
        WeakPtr<Node> held, resting;  // the one that is dragged, the one that stays
        WeakPtr<Node> count, hint;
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
    void letGo();
    void drop();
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
    WeakPtr<Node> rightPanel, opening;  // the pack in the circle
    std::array<WeakPtr<Spine>, Works + 1> effects;
    Vec2 target;  // the circle's pack, on the screen
    RefPtr<Touch> finger;
    Kind dragged = None;
    bool isTouchable = true;
    bool isLocked = false;
};
