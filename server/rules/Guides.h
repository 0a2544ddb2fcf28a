#pragma once

#include "rules/Turn.h"

// The tutorial: the first three battles, and later a guide to each new feature.

constexpr int tutorialDone = 8;  // the final value of "newbie_step"

// Returns the next guide for this player as "guide_flags", or {} if there is none.
Json nextGuide(const Turn& turn);

void setNewbieStep(Turn& turn);
void turnGuideFlags(Turn& turn);
