#pragma once

#include <string>

#include "rules/Turn.h"

// The map: opening cities for conquest, and choosing one of the conquered cities as the capital.

// Opens a city for conquest. The next city then appears on the map, but stays closed.
void beginConquest(Player& player, const Tables& tables, const std::string& id);

void openCity(Turn& turn);
void setCapital(Turn& turn);
