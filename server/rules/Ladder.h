#pragma once

#include "rules/Turn.h"

// The ladder: duels (see LadderDuels.h) move a player up and down through the grades, from 15 to 1. Each
// grade has a few stars. A season lasts a week.

// Ends the season: sends diamonds for the player's grade by mail and moves the player a few grades down.
void endLadderSeason(Turn& turn);
// Updates the stars and points of all players if the table has changed the number of stars in a grade.
void updateStarsOfAll(const Tables& tables, Store& store);

// Refuses the request if the player has not reached the level for the ladder.
void requireOpenLadder(const Turn& turn);
// Adds the player's grade and stars to the reply.
void describeLadder(Turn& turn);

void showLadder(Turn& turn);
void showLadderTops(Turn& turn);
