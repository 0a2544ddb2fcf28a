#pragma once

#include "rules/Turn.h"

// Opponents in the city war: other players, or bots if no player can be attacked.
//
// An opponent is stored as a JSON object. Its members describe the opponent at the time of the search:
//     uid           `botUid` for a bot; never sent to a client
//     enemy         the team in the client's format
//     expire_time   when the offer to attack ends
//     own_cup       the cups of the player who has searched
//     name, capital_city, lv, cup
// Opponents for revenge come from `opponentFrom`, without a search, so they have neither "expire_time" nor
// "own_cup".

constexpr const char* botUid = "";

Json opponentFrom(const Player& other);
bool isBot(const Json& opponent);
// Finds an opponent whom this player has not attacked today and did not see in the previous search. If there
// is none, creates a bot.
Json findWarOpponent(Turn& turn);
// Returns the price of the next search. It is free if the last opponent was a bot or has been defeated by
// somebody else.
int searchPrice(const Turn& turn);
// True if somebody else has defeated this opponent since the search. The opponent then has a shield, so the
// player can no longer attack.
bool wasDefeatedSinceSearch(const Turn& turn, const Json& opponent);

int cupsToWin(const Turn& turn, const Json& opponent);
int cupsToLose(const Turn& turn, const Json& opponent);
int tokensFor(const Tables& tables, int level);
// Adds the reputation for a victory to a reward that the client shows. Does not change the player;
// `giveReputation` does.
void describeReputation(const Turn& turn, Json& award);
Json describeOpponent(const Turn& turn, const Json& opponent);
