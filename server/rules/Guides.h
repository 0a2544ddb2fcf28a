#pragma once

#include "rules/Turn.h"

// The guides that lead players to new features after the tutorial.

// Returns the "guide_flags" of a reply: the first guide that leads the player somewhere, and all buttons that
// should pulse. Returns {} if there are none.
Json nextGuides(const Turn& turn);

void turnGuideFlags(Turn& turn);
