#pragma once

#include <string>

#include "rules/Turn.h"

// The challenge rooms of a conquered city: four floors with five rooms each, and a chest at the end of each
// floor. Opening the chest locks the rooms of the floor again, so that the player can repeat them for the
// next chest.

// Creates the floors of a city that has just been conquered. Only the first one is open.
void createFloors(City& city, const Tables& tables);
// Returns the "challenge" of a city in the client's format.
Json floorsOf(const City& city, const Tables& tables, Seconds now);

// Returns the table row of the room in which a battle takes place.
const Json& roomOf(const Tables& tables, const Battle& battle);
// Refuses the request if the battle's room is locked or already completed.
void requireOpenRoom(Turn& turn, const Battle& battle);
// Marks the room of a won battle as completed. Returns true if the extra reward is due, that is, if the
// player has reached the room's extra goal for the first time since the room was opened.
[[nodiscard]] bool completeRoom(Turn& turn, const Battle& battle, bool isGoalReached);

// The requests. `refreshFloor` locks the rooms of a floor again, and `refreshRoom` opens a completed room for
// a second try.
void unlockFloor(Turn& turn);
void refreshFloor(Turn& turn);
void refreshRoom(Turn& turn);
void showFloorAward(Turn& turn);
void getFloorAward(Turn& turn);
