#pragma once

#include <functional>

#include "engine/base/Geometry.h"

namespace engine {
class Node;
}

// Where a finger touches a node.
engine::Vec2 middleOf(const engine::Node* node);

// What a finger does next: a tap where both points are one.
struct Stroke {
    engine::Vec2 from, to;
};

// A finger on the screen of the game.
class Finger {
public:
    // `frame` lets a sixtieth of a second pass.
    explicit Finger(std::function<void()> frame) : frame(std::move(frame)) {}

    void press(engine::Vec2 point);
    void moveTo(engine::Vec2 point, double seconds);
    void lift();
    void tap(engine::Vec2 point);
    void draw(const Stroke& stroke, double seconds = 0.2);

    // All of it between two frames.
    static void flick(const Stroke& stroke);

private:
    std::function<void()> frame;
    engine::Vec2 place;
};
