#pragma once

#include <vector>

#include "store/World.h"

// The 8 x 8 board of gems that a duel begins with: 64 colours 0 to 6, row by row.

// Without three in a row, and with a swap that makes three.
std::vector<int> makeBoard(Dice& dice);
