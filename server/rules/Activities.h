#pragma once

#include "rules/Turn.h"

// Rewards for coming back: daily sign-in, launch gift, rewards for opening packs, and the gift of the
// capital.

// Updates everything that changes daily. Called before each request of a player. Returns true if a new day or
// a new period of the pack rewards has started.
bool beginDay(Turn& turn);

bool hasGift(const Player& player, const Tables& tables);
bool hasCityAward(const Player& player);
Json drawAwards(const Player& player, const Tables& tables);
// Returns the "activity" of the login reply.
Json activities(const Player& player, const Tables& tables, Seconds now);

void getSignAward(Turn& turn);
void getLaunchGift(Turn& turn);
void getDrawAward(Turn& turn);
void getCityAward(Turn& turn);
