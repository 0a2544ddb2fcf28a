#pragma once

#include "rules/Turn.h"

// Everything that starts again every day, and the daily gift of the capital. The other rewards for coming
// back have their own files: Calendars.h and PackRewards.h.

// Updates everything that changes daily. Called before each request of a player. Returns true if a new day or
// a new period of the pack rewards has started.
bool updateDailyData(Turn& turn);

// True if the player can claim a reward for signing in, a launch gift or a pack reward.
bool hasUnclaimedReward(const Player& player, const Tables& tables);
// Returns the "activity" of the login reply.
Json activities(const Player& player, const Tables& tables, Seconds now);

// True if the player can claim today's gift of the capital.
bool hasCityAward(const Player& player);
void getCityAward(Turn& turn);
