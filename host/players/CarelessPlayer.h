#pragma once

#include <cstdint>

#include "engine/base/Geometry.h"

namespace engine {
class Node;
}
class PlayLayer;

// A simulated player who tests whether a battle copes with careless input. It touches things while they are
// moving, opens and closes panels at any time, casts skills as soon as it can, and sometimes lets its time
// run out. In between, it makes sensible moves, so that the battle continues.
class CarelessPlayer {
public:
    void act(PlayLayer& battle, float seconds);  // call once per frame with the time since the last call
    // If two players have the same hash, they have made the same touches.
    uint64_t getTouchHash() const { return touchHash; }

private:
    void makeMistake(PlayLayer& battle);
    void makeMove(PlayLayer& battle);
    void touch(engine::Vec2 from, engine::Vec2 to);
    void tap(engine::Node* node);

    float secondsToNextTouch = 0;
    uint64_t touchHash = 0;
};
