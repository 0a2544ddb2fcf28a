#pragma once

#include "rules/Turn.h"

// Card packs. Some of them guarantee a good card.

// Returns a random card of a quality.
std::string drawCard(Turn& turn, int quality);

void openPack(Turn& turn);
void buyPack(Turn& turn);
