#pragma once

#include <vector>

#include "store/Dice.h"

constexpr int gemColours = 7;  // numbered from 0

// Returns the first board of a duel: the colours of 8 x 8 gems, row by row. It has at least one possible move
// and no three equal gems in a row or column.
std::vector<int> makeBoard(Dice& dice);
