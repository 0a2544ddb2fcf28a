#pragma once

#include "rules/Turn.h"

// The player's elements, stamina and cities.

// Returns a new player with the initial cards and money.
Player newPlayer(const Tables& tables, Seconds now);

void allotNature(Turn& turn);
void reallotNature(Turn& turn);
void buyStamina(Turn& turn);

void openCity(Turn& turn);
void setCapital(Turn& turn);
