#pragma once

#include "rules/Turn.h"

// Opponents in the city war. The server stores an opponent as an object: "enemy" is the team in the client's
// format, and "uid" is never sent to a client.

Json opponentFrom(const Player& other);
// Finds a player whom this player has not attacked today and was not shown last time. If there is none,
// creates a bot.
Json findWarOpponent(Turn& turn);
// Returns the price of the next search. It is free if the last opponent was a bot or has been defeated by
// somebody else.
int searchPrice(const Turn& turn);
// True if somebody else has defeated this opponent since the search.
bool isTaken(const Turn& turn, const Json& opponent);

int cupsToWin(const Turn& turn, const Json& opponent);
int cupsToLose(const Turn& turn, const Json& opponent);
int tokensFor(const Tables& tables, int level);
// Adds the reputation for a victory, in the client's format.
void addReputation(const Turn& turn, Json& award);
Json describeOpponent(const Turn& turn, const Json& opponent);
