#pragma once

#include "rules/Turn.h"

// Battles against the computer: conquest stages and their replays, challenge rooms, and the three battles of
// the tutorial.

// `Player::newbie_step` counts the won tutorial battles, and jumps to this value after the last one.
constexpr int tutorialDone = 8;

void startBattle(Turn& turn);
void endBattle(Turn& turn);
void setNewbieStep(Turn& turn);
