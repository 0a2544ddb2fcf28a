#pragma once

#include "rules/Turn.h"

// Whom a player can fight in the war, and for what. The server remembers an opponent as an object: "enemy" is
// what the client is told of his team, and "uid" never leaves the server.

Json rememberPlayer(const Player& other);
// A neighbour whom the player neither attacked today nor saw last; somebody made up when there is none.
Json findWarOpponent(Turn& turn);
// Nothing after a city that somebody else has taken, nor after one of the computer's, which are all alike.
int searchPrice(const Turn& turn);
// Somebody else has beaten the opponent whom the player found, and did it before him.
bool isTaken(const Turn& turn, const Json& opponent);

int cupsToWin(const Turn& turn, const Json& opponent);
int cupsToLose(const Turn& turn, const Json& opponent);
int tokensFor(const Tables& tables, int level);
// What a victory does for the player's name in his capital, as the client reads it.
void tellFame(const Turn& turn, Json& award);
Json describeOpponent(const Turn& turn, const Json& opponent);
