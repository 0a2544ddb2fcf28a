#pragma once

#include <array>
#include <string>

#include "rules/Turn.h"

// The enemy teams that a client fights against: those of other players, and bots.
//
// The client's format for both is {team, card_lv, card_favor, nature_0 to nature_5, team_index_lv,
// team_index, city_lv}: the ids and levels of the cards in slot order, the favour of each card, the points of
// the six elements, the rank and id of the city whose flag the team carries, and the level of the capital.

Json describeTeam(const Player& player, const Team& team);
// Adds "nature_0" to "nature_5".
void addElements(Json& description, const std::array<int, 6>& points);

// Creates a bot: four random cards of the same level, and the same points in each element.
Json makeBot(Turn& turn, int level, int elementPoints);
std::string botName(Turn& turn);

// Return the level for a bot: the average card level of the player's current team, or of the best team that
// the player could choose.
int levelOfCurrentTeam(const Player& player);
int levelOfBestTeam(const Player& player);
