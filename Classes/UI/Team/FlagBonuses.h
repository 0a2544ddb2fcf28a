#pragma once

#include <string>

#include "Forward.h"

// Recalculates the values of a card in this army. Includes the bonuses that a flag grants to the cards of its
// city, if the player has conquered this city.
void recalculateWithFlag(CardSprite* card, Army* army, const std::string& flagCityId);
