#pragma once

#include <string>

#include "rules/Turn.h"

// Teams: four cards and a flag (see `Team` in store/Player.h).

Team currentTeam(const Player& player);
// Returns the index of the first saved team that has cards, or nothing if all are empty.
std::optional<std::size_t> firstUsableTeam(const Player& player);
// Returns the "new_team" of a request.
Slots requestedTeam(const Turn& turn);
// Returns the flag that a request names, or "0" if it names none. Refuses if the player has not conquered
// this city.
std::string flagFrom(const Turn& turn, const std::string& flag);
// Refuses a team that is empty or has more copies of a card than the player owns.
void requireOwned(const Turn& turn, const Slots& cards);
// Returns how many copies of a card the player needs for the saved team that uses most of them.
int copiesInTeams(const Player& player, const std::string& card);
// Takes cards out of the saved teams after the player has used up copies, starting with the last slot.
// Refuses if this would leave the current team empty.
void removeFromTeams(Turn& turn, const std::string& card);
// Checks and saves a team, which becomes the current one.
void saveTeam(Turn& turn, int index, const Slots& cards, const std::string& flag);

// Describes a team to its opponent: "team", "card_lv" for each slot, "card_favor" for each card, the player's
// elements, and the levels of flag and capital.
Json describeTeam(const Player& player, const Team& team);
// Adds points of the six elements in the client's format: "nature_0" to "nature_5".
void addElements(Json& description, const std::array<int, 6>& points);

// Return the average level of the current team, and that of the player's four best cards.
int teamLevel(const Player& player);
int bestLevel(const Player& player);
// Creates a team for the computer: four cards of the same level, and the same points in each element.
Json makeBot(Turn& turn, int level, int elementPoints);
std::string botName(Turn& turn);

void setTeam(Turn& turn);
