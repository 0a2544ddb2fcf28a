#pragma once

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
        WeakPtr<Node> picture;  // the area that reacts to taps
        Vec2 sidePlace;         // the panel's position while the other gate is in front
    };

    void initCsb();
    void addGround();
    void addGates();
    void describeGates(const Gate& normal, const Gate& elite);
    void placeGates();
    Gate addGate(int arena, const char* file, const char* sidePlace);
    void swapGates();
    bool isSwapping() const;

    void touchMoved(Vec2 place);
    void touchEnded(Vec2 place);
    void tap(Vec2 place);

    void menuCallback(Ref*);  // the back button
    void exitCb(Ref*);        // back to the hub
    void openArena(Ref*);     // the arena in front

    Gate front, side;
    Vec2 frontPlace;      // the position of the front gate's panel
    WeakPtr<Node> arrow;  // points at the gate at the side
    bool isEliteOpen = true;
    Vec2 touchStart;
    bool isSwipe = false;
};
