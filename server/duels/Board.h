#pragma once

#include <vector>

#include "store/World.h"

// The first board of a duel: 8 x 8 gems, row by row, with colours from 0 to 6.

// Returns a board that has at least one possible move and no three equal gems in a row.
std::vector<int> makeBoard(Dice& dice);
