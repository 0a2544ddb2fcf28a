#pragma once

#include "rules/Turn.h"

// The chest that fills by itself every few hours, and three slots for chests won on the ladder.

std::array<Chest, 4> newChests(const Tables& tables, Seconds now);
// No chest opens later than one filling from now, whatever the clock said when it was begun.
void keepChestsNear(Turn& turn);
// A chest for a won duel, when a slot is free: {award_name, quality}, else null.
Json winChest(Turn& turn);
// The last slot opens with the ladder grade.
void openSlotForGrade(Turn& turn);

void openChest(Turn& turn);
void startChest(Turn& turn);
void unlockChestSlot(Turn& turn);
