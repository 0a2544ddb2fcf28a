#pragma once

#include <map>
#include <string>

#include "Parse/GameRecords.h"

// The challenge floors of a city as the table describes them, by their keys "1" to "4". A room that the table
// does not describe whole is left out.
std::map<std::string, ChallengeCustom> readChallengeFloors(const std::string& cityId);

// This room is fought next: its script, its rule and the team that it may lend stand ready.
void chooseRoom(CurentCityData& city, const ChallengeAttribute& room, const std::string& roomKey);
