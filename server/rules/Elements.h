#pragma once

#include "rules/Turn.h"

// The six elements. The player gets a point at each new level and spends it on one of them.

void allotNature(Turn& turn);    // spends one point
void reallotNature(Turn& turn);  // distributes all points again
