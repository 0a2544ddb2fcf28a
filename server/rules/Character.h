#pragma once

#include "rules/Turn.h"

// The player himself: name and portrait, element points, stamina, how far the guides got, and his cities.

// What a new account begins with.
Player newPlayer(const Tables& tables, Seconds now);

void getNames(Turn& turn);
void initCharacter(Turn& turn);
void rename(Turn& turn);
void allotNature(Turn& turn);
void reallotNature(Turn& turn);
void buyStamina(Turn& turn);
void setNewbieStep(Turn& turn);
void turnGuideFlags(Turn& turn);

void openCity(Turn& turn);
void setCapital(Turn& turn);
