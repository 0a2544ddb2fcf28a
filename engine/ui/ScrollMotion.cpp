// Calculates how scrolled content moves by itself: after a finger has dragged it, and on the way to an offset
// that the game has set.
#include "engine/ui/ScrollMotion.h"

#include <algorithm>
#include <cassert>
#include <cmath>

namespace engine {
namespace {

constexpr float movementSeconds = 0.25f;
constexpr float slowestSpeed = 20;         // points per second; slower gliding is stopped
constexpr float friction = 3.5f;           // within one second, the speed is multiplied by e^-friction
constexpr float weightOfLastFrame = 0.6f;  // in the average speed of the finger

}  // namespace

std::optional<Vec2> ScrollMotion::advance(Vec2 offset, float seconds) {
    if (!movement) return glide(offset, seconds);
    movement->progress += seconds / movementSeconds;
    const auto [start, end, progress] = *movement;
    if (progress >= 1) {
        movement.reset();
        return end;
    }
    const float eased = 1 - (1 - progress) * (1 - progress);  // ease out
    return start + (end - start) * eased;
}

std::optional<Vec2> ScrollMotion::glide(Vec2 offset, float seconds) {
    if (!isGliding()) return std::nullopt;
    glideSpeed = glideSpeed * std::exp(-friction * seconds);
    if (glideSpeed.length() >= slowestSpeed) return offset + glideSpeed * seconds;
    stopGliding();
    return std::nullopt;
}

// A movement starts at twice its average speed.
Vec2 ScrollMotion::getBrakingDistance() const {
    return glideSpeed * (movementSeconds / 2);
}

// Continues as a movement to `end`. If the end is closer than the braking distance, for example after a flick
// near the end, the movement is already in progress, so that it has the speed of the glide.
void ScrollMotion::brake(Vec2 offset, Vec2 end) {
    if (!isGliding()) return;
    const float remaining = (end - offset).length() / getBrakingDistance().length();  // 1 - progress
    stop();
    if (remaining <= 0) return;
    // The distance that a movement has left is its whole length multiplied by `remaining` squared.
    startMovement(end - (end - offset) / (remaining * remaining), end);
    movement->progress = 1 - remaining;
}

void ScrollMotion::stop() {
    movement.reset();
    glideSpeed = {};
}

void ScrollMotion::startDragging() {
    stop();
    draggedInFrame = {};
}

// Calculates the average speed of the last few frames. If the finger stops before it is lifted, the content
// does not glide.
void ScrollMotion::measureSpeed(float frameSeconds) {
    assert(frameSeconds > 0);
    const Vec2 speed = draggedInFrame / frameSeconds;
    glideSpeed = glideSpeed * (1 - weightOfLastFrame) + speed * weightOfLastFrame;
    draggedInFrame = {};
}

std::optional<Vec2> ScrollMotion::getEnd() const {
    if (!movement) return std::nullopt;
    return movement->end;
}

// `newEnd` is a position and not a distance, because `ScrollView` clamps it to the content.
void ScrollMotion::shift(Vec2 startDistance, Vec2 newEnd) {
    if (!movement) return;
    movement->start += startDistance;
    movement->end = newEnd;
}

}  // namespace engine
