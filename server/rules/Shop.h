#pragma once

#include "rules/Turn.h"

// Everything that is sold: top-ups, goods and packs for diamonds, and the shops that take the tokens of a
// city or of the war.

void showShop(Turn& turn);
void buyFromShop(Turn& turn);
void buyFromCity(Turn& turn);
void buyFromWar(Turn& turn);
