#pragma once

#include "rules/Turn.h"

// The collection: summoning, raising and dissolving cards, and the packs that new ones come out of.

void summonCard(Turn& turn);
void upgradeCard(Turn& turn);
void dismissCard(Turn& turn);
void turnOffNew(Turn& turn);

void openPack(Turn& turn);
void buyPack(Turn& turn);
