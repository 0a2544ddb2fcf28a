#pragma once

#include "rules/Turn.h"

// The chest at the end of a floor of challenge rooms (see Challenges.h). It contains a few rewards at first,
// and gets another one every few hours. `Floor::claims` is the number of rewards in the chest, and
// `Floor::refill` is the time at which it gets the next one.

void fillChest(Floor& floor, const Tables& tables);
// Adds the rewards that have become due since the last call.
void refillChest(Floor& floor, const Tables& tables, Seconds now);
// True if the player has ever taken a reward out of this chest.
bool wasChestOpened(const Floor& floor);

// Returns the next reward in the chest of the floor that the request names. The reward stays the same until
// the player takes it.
Json nextReward(Turn& turn, Floor& floor);
// Takes the next reward out of this chest and returns it. The chest must not be empty.
Json takeReward(Turn& turn, Floor& floor);
