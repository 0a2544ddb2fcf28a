#pragma once

#include "Prelude.h"
#include "engine/scene/Node.h"

// Moves a panel that is larger than the screen like any map on a phone: one finger drags it, two scale it, a
// quick stroke lets it glide on. It always covers the whole screen.
class MapMotion {
public:
    void start(Node* map) { panel = map; }

    void drag(Vec2 way);
    void hold(Vec2 place);  // what lies there stays there while the map is scaled
    void pinch(Vec2 first, Vec2 second, Vec2 firstBefore, Vec2 secondBefore);
    void stroke(Vec2 from, Vec2 to, float seconds);  // how long the finger lay on it
    void glide();                                    // once a frame
    void stop();

private:
    Vec2 covering(Vec2 place) const;  // the nearest one that shows no edge

    WeakPtr<Node> panel;
    Vec2 direction;
    float step = 0;  // to glide in the next frame
};
