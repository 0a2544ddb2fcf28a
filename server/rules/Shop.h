#pragma once

#include "rules/Turn.h"

// The shops: top-ups for money, goods and packs for diamonds, and the shops that take tokens from a city or
// the war.

void showShop(Turn& turn);
void buyFromShop(Turn& turn);
void buyFromCity(Turn& turn);
void buyFromWar(Turn& turn);
