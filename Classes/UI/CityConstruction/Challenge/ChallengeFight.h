#pragma once

#include <string>

#include "Parse/GameRecords.h"

// Prepares the game state for the fight in this room. Loads the room's script and dialogue, and the team if
// the room lends one.
void chooseRoom(CurentCityData& city, const ChallengeAttribute& room, const std::string& roomKey);

// Call this after every victory. If the victory has opened the next challenge room or the floor's box, the
// challenge screen then shows this.
void announceNextRoom();

enum class Opened { Nothing, Room, Box };

// Returns what the last victory has opened, and forgets it. If this is neither the box of this floor nor the
// room that the screen shows, returns `Nothing` and keeps it for later.
Opened takeOpened(const std::string& floorKey, const std::string& shownRoomKey);
