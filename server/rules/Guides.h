#pragma once

#include "rules/Turn.h"

// How far the player was led: through the guided battles, and later to whatever is new for him.

constexpr int guidedBattlesAreOver = 8;  // a "newbie_step"

// The next guide that fits and was not shown yet, as "guide_flags"; {} when there is none.
Json nextGuide(const Turn& turn);

void setNewbieStep(Turn& turn);
void turnGuideFlags(Turn& turn);
