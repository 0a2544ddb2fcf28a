#pragma once

#include <string>

// One layout or effect alone, drawn by the game itself. Each tells what went wrong; "" when nothing did.

// As it stands at a frame of its timeline; below 0 as it is written.
std::string showLayout(const std::string& name, float frame);

// In the middle of a dark screen, from its beginning. It needs no `animation` where it has only one, or one
// that is called "animation". `isLight`: it adds to what lies below.
std::string showEffect(const std::string& name, const std::string& animation, bool isLight);
