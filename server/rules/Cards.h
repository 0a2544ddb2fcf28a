#pragma once

#include "rules/Turn.h"

// The collection: summoning, raising and dissolving cards, and the packs that new ones come out of.

// The player has the copies for its next level, and there is one.
bool canRise(const Tables& tables, const std::string& id, const OwnedCard& card);

void summonCard(Turn& turn);
void upgradeCard(Turn& turn);
void dismissCard(Turn& turn);
void turnOffNew(Turn& turn);

void openPack(Turn& turn);
void buyPack(Turn& turn);
