#pragma once

#include "Prelude.h"
#include "engine/scene/Node.h"

// Moves a panel that is larger than the screen, like a map on a phone. One finger drags the panel, two
// fingers scale it, and after a quick swipe it glides on. The panel always covers the whole screen.
//
// All positions are in screen coordinates.
class MapMotion {
public:
    void start(Node* map) { panel = map; }  // call this first

    void drag(Vec2 distance);
    void coverScreen() { drag({}); }  // call this after making the map smaller
    void setFixedPoint(Vec2 place);   // scaling keeps this point of the map in place
    void pinch(Vec2 first, Vec2 second, Vec2 firstBefore, Vec2 secondBefore);
    void swipe(Vec2 from, Vec2 to, float seconds);
    void glide();  // call this in every frame
    void stop();

    // Returns the position closest to `place` at which the panel, at this scale, covers the whole screen. If
    // the panel is too small for that, it covers the right and upper edges.
    Vec2 covering(Vec2 place, float scale) const;

private:
    WeakPtr<Node> panel;
    Vec2 glideDirection;
    float glideDistance = 0;  // in the next frame
};
