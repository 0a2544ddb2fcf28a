#pragma once

#include <string>

// Shows a single layout or effect directly, because a player might need a long time to reach it. Each
// function returns "", or the reason if it has failed.

// Shows this layout on an empty screen. `frame` selects a frame of its animation; if it is below 0, the
// layout is shown without its animation.
std::string showLayout(const std::string& name, float frame);

// Starts this effect in the middle of an empty screen. `animation` can be empty if the effect has only one,
// or one with the name "animation". Set `isLight` for effects that the game draws with additive blending.
std::string showEffect(const std::string& name, const std::string& animation, bool isLight);
