#pragma once

#include "Forward.h"
#include "Prelude.h"

// Creates a panel that lists the bonuses a city's flag gives to a team.
Node* createFlagBonusBoard(const CurentCityData& city);
