#pragma once

#include "rules/Turn.h"

// The player himself: element points, stamina and his cities.

// What a new account begins with.
Player newPlayer(const Tables& tables, Seconds now);

void allotNature(Turn& turn);
void reallotNature(Turn& turn);
void buyStamina(Turn& turn);

void openCity(Turn& turn);
void setCapital(Turn& turn);
