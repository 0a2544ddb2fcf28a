#pragma once

#include "rules/Turn.h"

// The card collection: summoning, upgrading and releasing cards.

// True if the card is below the maximum level and the player has enough copies for the next level. Does not
// check the price in souls.
bool canUpgrade(const Tables& tables, const std::string& id, const OwnedCard& card);

void summonCard(Turn& turn);
void upgradeCard(Turn& turn);
void dismissCard(Turn& turn);
void turnOffNew(Turn& turn);
