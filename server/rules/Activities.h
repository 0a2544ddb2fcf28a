#pragma once

#include "rules/Turn.h"

// Rewards for coming back: daily sign-in, launch gift, rewards for opening packs ("draws"), and the gift of
// the capital.
//
// The sign-in and the launch gift are reward calendars. Each has a current day, and the next one starts at
// the first midnight after its reward was claimed. A player who misses some days therefore loses nothing.

// Updates everything that changes daily. Called before each request of a player. Returns true if a new day or
// a new period of the pack rewards has started.
bool updateDailyData(Turn& turn);

// True if the player can claim a reward for signing in, a launch gift or a pack reward.
bool hasGift(const Player& player, const Tables& tables);
bool hasCityAward(const Player& player);
// Returns the "gachaward" of a reply: all pack rewards.
Json drawAwards(const Player& player, const Tables& tables);
// Returns the "activity" of the login reply.
Json activities(const Player& player, const Tables& tables, Seconds now);

void getSignAward(Turn& turn);
void getLaunchGift(Turn& turn);
void getDrawAward(Turn& turn);
void getCityAward(Turn& turn);
