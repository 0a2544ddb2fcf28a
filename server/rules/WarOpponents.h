#pragma once

#include "rules/Turn.h"

// Opponents in the city war: other players, or bots if no player can be attacked.
//
// An opponent is stored as a JSON object. "enemy" is the team in the client's format. "uid" is "" for a bot,
// and never sent to a client. "expire_time" is the end of the offer to attack. Opponents for revenge have no
// such member.

Json opponentFrom(const Player& other);
bool isBot(const Json& opponent);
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
// Adds the reputation for a victory to a reply. `giveReputation` changes the player.
void describeReputation(const Turn& turn, Json& reply);
Json describeOpponent(const Turn& turn, const Json& opponent);
