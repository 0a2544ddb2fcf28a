#pragma once

#include "rules/Turn.h"

// The end of a battle, for all types.

// Gives the reward of a battle and adds it to the reply, because the client shows it after the battle.
void giveAndReport(Turn& turn, const Json& award);
// Counts a battle for tasks and, after a victory, for the favour of its `team`.
void countBattle(Turn& turn, const Battle& battle, bool hasWon);
// Returns the experience for a battle. `amounts` is a list: [after a victory, after a defeat].
int experienceFor(const Json& amounts, bool hasWon);
