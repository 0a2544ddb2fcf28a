#pragma once

#include "rules/Turn.h"

// Battles against the computer: conquest stages and their replays, challenge rooms, and the three battles of
// the tutorial.

void startBattle(Turn& turn);
void endBattle(Turn& turn);
