#pragma once

#include <optional>

#include "host/Finger.h"

// Follows the tutorial and the other guides: makes the touch that the guide on the screen asks for. If there
// is no guide, it closes stories and rewards and presses the buttons that lead to the next step.
struct Pupil {
    static std::optional<Stroke> next();  // empty if the player has to wait
};
