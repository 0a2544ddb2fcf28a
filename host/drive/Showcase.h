#pragma once

#include <string>
#include <vector>

// What would be long to play for: one layout or effect alone, a certain board. Each tells what went wrong; ""
// when nothing did.

// As it stands at a frame of its timeline; below 0 as it is written.
std::string showLayout(const std::string& name, float frame);

// In the middle of a dark screen, from its beginning. It needs no `animation` where it has only one, or one
// that is called "animation". `isLight`: it adds to what lies below.
std::string showEffect(const std::string& name, const std::string& animation, bool isLight);

// Gives the lowest rows of a running battle these colours (`GemColour`), from the top down; "." leaves a gem.
bool gemsMove();  // in a battle: the player cannot touch them yet
std::string layGems(const std::vector<std::string>& rows);
