#pragma once

#include <string>

#include "rules/Turn.h"

// The challenge rooms of a conquered city: four floors with five rooms each, and a chest at the end of each
// floor.

// Unlocks the first floor of a city that has just been conquered.
void openFloors(City& city, const Tables& tables);
// Returns the "challenge" of a city in the client's format.
Json floorsOf(const City& city, const Tables& tables, Seconds now);

// Returns the table row of a room. Refuses if the room is locked or already passed.
const Json& enterRoom(Turn& turn, const std::string& city, const std::string& floor, const std::string& room);
// Marks the room of a won battle as passed. Returns true if the extra reward has to be paid.
bool passRoom(Turn& turn, const Battle& battle, bool isGoalReached);

void unlockFloor(Turn& turn);
void refreshFloor(Turn& turn);
void refreshRoom(Turn& turn);
void showFloorAward(Turn& turn);
void getFloorAward(Turn& turn);
