#pragma once

#include <string>

#include "Parse/GameRecords.h"

// Prepares the game state for the fight in this room. Loads the room's script and dialogue, and the team if
// the room lends one.
void chooseRoom(CurentCityData& city, const ChallengeAttribute& room, const std::string& roomKey);

// Call this after every victory. If the player has won a challenge room for the first time, the challenge
// screen then shows how the next room opens or, after the last room, the floor's chest.
void announceNextRoom();
