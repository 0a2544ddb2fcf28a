#pragma once

#include "rules/Turn.h"

// The free chest, which refills every few hours, and three slots for chests from ladder duels.

std::array<Chest, 4> newChests(const Tables& tables, Seconds now);
// Fills the free slot if it is empty because the stored record was incomplete.
void repairFreeSlot(Turn& turn);
// Shortens waiting times that are too long because they were set while the clock was ahead. Called before
// each request of a player.
void correctChestTimes(Turn& turn);
// Puts a chest into an empty slot after a won duel. Returns {award_name, quality}, or null if no slot is
// empty.
Json winChest(Turn& turn);
// Opens the last slot once the player has reached a certain grade on the ladder.
void openSlotForGrade(Turn& turn);

void openChest(Turn& turn);
void startChest(Turn& turn);
void unlockChestSlot(Turn& turn);
