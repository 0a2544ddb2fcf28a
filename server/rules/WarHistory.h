#pragma once

#include "rules/Turn.h"

// The attacks on a player in the city war. A player who was defeated can take revenge.

// Adds an attack to the history of the defender. Deletes the oldest attacks if there are far too many.
void addToHistory(Player& defender, WarLog attack);
// Returns the attack that a request names by its index in the list on the screen. Refuses if there is none.
WarLog& requestedAttack(Turn& turn);
// True if the defender has lost and not fought back yet. Revenge itself allows no further revenge.
bool allowsRevenge(const WarLog& attack);

void showWarHistory(Turn& turn);
