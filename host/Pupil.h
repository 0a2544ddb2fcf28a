#pragma once

#include <optional>

#include "engine/base/Geometry.h"

// A new player's finger: does what the guide's mask asks for, and nothing else. Where no guide leads, it taps
// stories, awards and buttons away.
struct Pupil {
    struct Touch {
        engine::Vec2 from, to;  // the same for a tap
    };
    static std::optional<Touch> next();  // none: he has to wait
};
