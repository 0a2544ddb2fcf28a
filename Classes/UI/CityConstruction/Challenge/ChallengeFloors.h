#pragma once

#include <map>
#include <string>

#include "Parse/GameRecords.h"

constexpr int challengeFloors = 4, roomsOnFloor = 5;

// Reads the challenge floors of a city from the table. The keys of floors and rooms are their numbers: "1" is
// the first one. Rooms without a name or parameters are left out.
std::map<std::string, ChallengeCustom> readChallengeFloors(const std::string& cityId);
