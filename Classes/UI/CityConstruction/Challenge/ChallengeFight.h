#pragma once

#include <string>

#include "Parse/GameRecords.h"

// Prepares the game state for the fight in this room. Loads the room's script and dialogue, and the team if
// the room lends one.
void chooseRoom(CurentCityData& city, const ChallengeAttribute& room, const std::string& roomKey);
