#pragma once

#include <optional>

#include "host/Finger.h"

// A new player's finger: does what the guide's mask asks for, and nothing else. Where no guide leads, it taps
// stories, awards and buttons away.
struct Pupil {
    static std::optional<Stroke> next();  // none: he has to wait
};
