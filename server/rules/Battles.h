#pragma once

#include "rules/Turn.h"

// The battles that the server scores by itself: conquest stages, their replays, challenge rooms and the three
// guided battles at the beginning.

void startBattle(Turn& turn);
void endBattle(Turn& turn);

// Takes the remembered battle out of the player's record. A battle that is not remembered cannot be ended:
// the client goes back to its login screen, since nothing else would free it from the battle.
Battle takeBattle(Turn& turn, const char* type);
// What every ended battle counts, whatever its kind.
void countBattle(Turn& turn, const Battle& battle, bool isWon);
// [won, lost] experience of a kind of battle.
int experienceFor(const Json& pair, bool isWon);
