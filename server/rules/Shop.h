#pragma once

#include "rules/Turn.h"

// The shops: one sells diamonds for real money, as well as goods and packs for diamonds. The others take
// tokens from a city or the war.

void showShop(Turn& turn);
void buyFromShop(Turn& turn);
void buyFromCity(Turn& turn);
void buyFromWar(Turn& turn);
