#pragma once

#include "rules/Turn.h"

// The battles that the server scores by itself: conquest stages, their replays, challenge rooms and the three
// guided battles at the beginning.

void startBattle(Turn& turn);
void endBattle(Turn& turn);
