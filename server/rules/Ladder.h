#pragma once

#include "rules/Turn.h"

// The ladder: duels move a player up and down through the grades, from 15 to 1. Each grade has a few stars. A
// season lasts a week.

// Adds or removes a star after a duel. A player never falls below a grade that the table calls safe.
void addResult(const Tables& tables, Ladder& ladder, bool isWon);
// Ends the season: sends diamonds for the player's grade by mail and moves the player a few grades down.
void endLadderSeason(Turn& turn);
// Updates the stars and points of all players if the table has changed the number of stars in a grade.
void adaptToStars(const Tables& tables, Store& store);

void showLadder(Turn& turn);
void showLadderTops(Turn& turn);
void startBotDuel(Turn& turn);
void endDuel(Turn& turn);
// Counts an unfinished duel against a bot as lost.
void loseBotDuel(Turn& turn, const Battle& battle);

// Duels against players. They cost stamina at the start. The result comes from the server and counts even if
// the client never reports the duel.
bool hasDuelStamina(const Player& player, const Tables& tables, Seconds now);
void beginLadderDuel(Turn& turn);
void endLadderDuel(Turn& turn, bool isWon);
