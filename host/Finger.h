#pragma once

#include <functional>
#include <vector>

#include "engine/base/Geometry.h"

namespace engine {
class Node;
}

// The centre of a node on the screen, where a finger would touch it.
engine::Vec2 middleOf(const engine::Node* node);

// The movement of a finger that touches the screen at `from` and leaves it at `to`. If both points are the
// same, it is a tap.
struct Stroke {
    engine::Vec2 from, to;
};

// Touches the game's screen as a player would with one finger.
class Finger {
public:
    // `frame` runs the game for 1/60 s. It is called while the finger moves or rests.
    explicit Finger(std::function<void()> frame) : frame(std::move(frame)) {}

    void press(engine::Vec2 point);
    void moveTo(engine::Vec2 point, double seconds);
    void lift();
    void tap(engine::Vec2 point);
    void drag(const Stroke& stroke, double seconds = 0.2);

    // Touches, moves and lifts the finger at once, without running the game in between.
    static void flick(const Stroke& stroke);

private:
    std::function<void()> frame;
    engine::Vec2 position;
};

// Taps the first visible button from this list of names or texts. Returns false if none is visible.
bool tapFirstVisible(const std::vector<const char*>& buttons);
