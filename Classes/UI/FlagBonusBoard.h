#pragma once

#include "Forward.h"
#include "Prelude.h"

// Creates a board with the bonuses that a city's flag gives to a team.
Node* createFlagBonusBoard(const CurentCityData& city);
