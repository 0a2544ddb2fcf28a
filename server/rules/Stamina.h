#pragma once

#include "rules/Turn.h"

// Stamina, the price of battles. One point recovers every few minutes, up to a maximum that depends on the
// player's level. Gifts and bought stamina can exceed the maximum.

int maximumStamina(const Tables& tables, int level);
// Adds the stamina that has recovered since the last call. Called before each request of a player.
void recoverStamina(Player& player, const Tables& tables, Seconds now);
void spendStamina(Turn& turn, int points);
void giveStamina(Turn& turn, int points);

void buyStamina(Turn& turn);
