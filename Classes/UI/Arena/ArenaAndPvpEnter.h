#pragma once

#include <optional>

#include "UI/UIBaseLayer.h"

// The entrances of the arena and the Elite Arena. One gate is large and in front, the other one is small and
// at its side. A swipe or a tap on the small gate swaps them. A tap on the large gate asks the server for the
// player's run, and the reply opens the next screen.
//
// The code identifies each arena by its kind of opponent (`ArenaOpponent`): in the Elite Arena, the opponent
// is a player.
class ArenaAndPvpEnter : public UIBaseLayer {
public:
    static ArenaAndPvpEnter* create();
    bool init() override;
    void onEnterTransitionDidFinish() override;
    void AcceptGuider(FunctionGuide* guider) override;

private:
    struct Gate {
        int arena = 0;
        WeakPtr<Node> panel;
        WeakPtr<Node> picture;  // covers the area in which taps count
        Vec2 sidePlace;         // the panel's position while the other gate is in front
    };

    void initCsb();
    void addGround();
    void addGates();
    void describeGates();
    void placeGates();
    Gate addGate(int arena, const char* file, const char* sidePlace);
    void bringToFront(int arena);

    void touchMoved(Vec2 place);
    void touchEnded(Vec2 place);
    void tap(Vec2 place);

    void menuCallback(Ref*);  // back to the hub
    void exitCb(Ref*);

    Gate normal, elite;
    Gate *front = &normal, *side = &elite;
    Vec2 frontPlace;      // the position of the front gate's panel
    WeakPtr<Node> arrow;  // points at the gate at the side
    bool isEliteOpen = true;
    bool isMoving = false;  // the gates are being swapped
    std::optional<int> chosenArena;
    Vec2 touchStart;
    bool isSwipe = false;
};
