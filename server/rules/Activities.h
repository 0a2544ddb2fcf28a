#pragma once

#include "rules/Turn.h"

// What a player gets for coming back: sign-in, launch gift, draw awards and the gift of his capital.

// Moves everything on that belongs to a day. Called before each request of a player. True when a new day or a
// new period of the draw rewards has begun.
bool beginDay(Turn& turn);

bool hasGift(const Player& player, const Tables& tables);
bool hasCityAward(const Player& player);
Json drawAwards(const Player& player, const Tables& tables);
// The login reply's "activity".
Json activities(const Player& player, const Tables& tables, Seconds now);

void getSignAward(Turn& turn);
void getLaunchGift(Turn& turn);
void getDrawAward(Turn& turn);
void getCityAward(Turn& turn);
