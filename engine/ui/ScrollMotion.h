#pragma once

#include <optional>

#include "engine/base/Geometry.h"

namespace engine {

// The movement of scrolled content while no finger drags it. There are two kinds, and only one of them is in
// progress at a time: the content glides on after the finger was lifted, or it moves to an offset that the
// game has set.
class ScrollMotion {
public:
    void stop();
    bool isMoving() const { return movement || isGliding(); }
    // Must be called in every frame while no finger is on the view. Returns the new offset, or nothing if the
    // content does not move by itself.
    std::optional<Vec2> advance(Vec2 offset, float seconds);

    // --- Gliding. The content starts with the speed at which the finger dragged it.
    void startDragging();
    void drag(Vec2 distance) { draggedInFrame += distance; }
    void measureSpeed(float frameSeconds);  // must be called in every frame while a finger is on the view
    void stopGliding() { glideSpeed = {}; }
    Vec2 getBrakingDistance() const;  // the content needs it to slow down and stop
    // Lets the gliding content slow down and stop at `end`, which must not be further away than the braking
    // distance.
    void brake(Vec2 offset, Vec2 end);

    // --- Movements to a certain offset
    void startMovement(Vec2 from, Vec2 to) { movement = {.start = from, .end = to}; }
    std::optional<Vec2> getEnd() const;  // no value if no such movement is in progress
    // Adapts a movement after the size of the content has changed.
    void shift(Vec2 startDistance, Vec2 newEnd);

private:
    struct Movement {
        Vec2 start, end;
        float progress = 0;  // 0 to 1
    };
    bool isGliding() const { return glideSpeed.length() > 0; }
    std::optional<Vec2> glide(Vec2 offset, float seconds);

    std::optional<Movement> movement;
    Vec2 glideSpeed;  // points per second
    Vec2 draggedInFrame;
};

}  // namespace engine
