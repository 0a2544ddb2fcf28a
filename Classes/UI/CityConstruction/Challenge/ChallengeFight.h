#pragma once

#include <string>

#include "Parse/GameRecords.h"

// Prepares the game state for the fight in this room. Loads the room's script and dialogue, and the team if
// the room lends one.
void chooseRoom(CurentCityData& city, const ChallengeAttribute& room, const std::string& roomKey);

// Call this after every victory. After the first victory in a challenge room, the challenge screen shows how
// the next room opens or, if this was the last room, how flames surround the floor's box.
void announceNextRoom();

enum class Opened { Nothing, Room, Box };

// Returns what the last victory has opened, and forgets it. If it belongs to another floor, or if it is a
// room whose details the player does not see, returns `Nothing` and keeps it.
Opened takeOpened(const std::string& floorKey, const std::string& shownRoomKey);
