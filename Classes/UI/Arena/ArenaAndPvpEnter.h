#pragma once

#include "UI/UIBaseLayer.h"

// The entrances of the arena and the Elite Arena. One gate is large and in front, the other one is small and
// at the side. A swipe or a tap on the small gate swaps them. A tap on the large gate asks the server for the
// player's run, and the reply opens the next screen.
class ArenaAndPvpEnter : public UIBaseLayer {
public:
    static ArenaAndPvpEnter* create();
    bool init() override;
    void onEnterTransitionDidFinish() override;
    void onExit() override;
    void AcceptGuider(FunctionGuide* guider) override;

private:
    struct Gate {
        WeakPtr<Node> panel, ground;
        Vec2 aside;  // the position while the other gate is in front
    };

    void initCsb();
    Gate addGate(const char* file, const char* sidePlace);
    const Gate& gate(int arena) const;
    const Gate& gateAside() const;
    void bringToFront(int arena);

    void touchMoved(Vec2 place);
    void touchEnded(Vec2 place);
    void swipe(bool toTheLeft);
    void tap(Vec2 place);

    void menuCallback(Ref* sender);
    void exitCb(Ref*);

    Gate normal, elite;
    Vec2 centre;
    WeakPtr<Node> arrow;
    WeakPtr<TouchListener> listener;
    bool isEliteOpen = true;
    bool isMoving = false;  // the gates are being swapped
    int chosen = 0;         // an `ArenaOpponent`, or 0 to leave the screen
    Vec2 touchStart;
    bool isSwipe = false;
};
