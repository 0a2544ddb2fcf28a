#pragma once

#include "UI/UIBaseLayer.h"

// The gates of the two arenas: one stands large in front, the other small at its side. A swipe or a tap on
// the small one changes them; a tap on the large one goes in, and the server says where the run stands.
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
        Vec2 aside;  // its place while the other one is in front
    };

    void initCsb();
    Gate addGate(const char* file, const char* sidePlace);
    const Gate& gate(int arena) const;
    const Gate& back() const;
    void bringToFront(int arena);
    void callFunc();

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
    bool isMoving = false;  // the gate in front still grows
    int chosen = 0;         // 0 back, else the arena
    Vec2 touchStart;
    bool isSwipe = false;
};
