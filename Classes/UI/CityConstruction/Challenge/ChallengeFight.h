#pragma once

#include <string>

#include "Parse/GameRecords.h"

// Prepares the game state for the fight in this room. Loads the room's script and dialogue, and the team if
// the room lends one.
void chooseRoom(CurentCityData& city, const ChallengeAttribute& room, const std::string& roomKey);

// Call this after every victory. After the first victory in a challenge room, the challenge screen shows how
// the next room opens or, if this was the last room, how the floor's chest opens.
void announceNextRoom();
