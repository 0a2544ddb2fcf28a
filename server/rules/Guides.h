#pragma once

#include "rules/Turn.h"

// The tutorial: the first three battles, and later a guide to each new feature.

// `Player::newbie_step` counts the won tutorial battles, and jumps to this value after the last one.
constexpr int tutorialDone = 8;

// Returns the "guide_flags" of a reply: the first guide that leads the player somewhere, and all buttons that
// should pulse. Returns {} if there are none.
Json nextGuides(const Turn& turn);

void setNewbieStep(Turn& turn);
void turnGuideFlags(Turn& turn);
