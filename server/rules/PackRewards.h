#pragma once

#include "rules/Turn.h"

// The rewards for opening card packs. The client calls them "gachaward". To reach a tier, the player must
// have drawn a certain number of cards from packs. After a period of some days, the count starts again at 0.

// Starts a new period if the old one is over. Returns true if there is a new period.
bool updatePackPeriod(Turn& turn);
// True if the player has reached a tier and not claimed its reward yet.
bool hasPackReward(const Player& player, const Tables& tables);
// Returns the "gachaward" of a reply, which lists the rewards of all tiers.
Json packRewards(const Player& player, const Tables& tables);

void getPackReward(Turn& turn);
