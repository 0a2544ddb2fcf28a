#pragma once

#include <string>

#include "rules/Turn.h"

// The four floors of rooms under a conquered city, and the box at the end of each floor.

// Opens the first floor of a city that was just conquered.
void openFloors(City& city, const Tables& tables);
// A city's "challenge" as the client reads it.
Json floorsOf(const City& city, const Tables& tables, Seconds now);

// The room of the battle that a request asks for. Refuses a locked or passed one.
const Json& enterRoom(Turn& turn, const std::string& city, const std::string& floor, const std::string& room);
// Marks the room of a won battle as passed. True when its extra award is due.
bool passRoom(Turn& turn, const Battle& battle, bool isTermMet);

void unlockFloor(Turn& turn);
void refreshFloor(Turn& turn);
void refreshRoom(Turn& turn);
void showFloorAward(Turn& turn);
void getFloorAward(Turn& turn);
