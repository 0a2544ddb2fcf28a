#pragma once

#include <string>

#include "rules/Turn.h"

// Teams: four cards and a flag (see `Team` in store/Player.h).

Team currentTeam(const Player& player);
// Returns the index of the first saved team that has cards, or nothing if all are empty.
std::optional<std::size_t> firstUsableTeam(const Player& player);
// Returns the "new_team" of a request.
Slots requestedTeam(const Turn& turn);
// Returns the flag that a request names, or "0" if it names none. Flags are named after cities, and "0" is
// the first one. Until the player has conquered it, "0" means that the team has no flag. Refuses any other
// city that the player has not conquered.
std::string flagFrom(const Turn& turn, const std::string& flag);
// Refuses a team that is empty or has more copies of a card than the player owns.
void requireOwned(const Turn& turn, const Slots& cards);
// Returns how many copies of a card the player needs, so that each saved team can keep its own. Teams share
// copies, so this is the number in the team that uses most of them.
int mostCopiesInOneTeam(const Player& player, const std::string& card);
// Removes the copies of a card that the player no longer owns from all saved teams, starting with the last
// slot. Call this after you have reduced the number of copies. Refuses the request if the current team would
// be empty. All earlier changes are then discarded, too.
void removeLostCopies(Turn& turn, const std::string& card);
// Checks and saves a team, which becomes the current one.
void saveTeam(Turn& turn, int index, const Slots& cards, const std::string& flag);

// Describes a team to its opponent: "team", "card_lv" for each slot, "card_favor" for each card, the player's
// elements, and the levels of flag and capital.
Json describeTeam(const Player& player, const Team& team);
// Adds points of the six elements in the client's format: "nature_0" to "nature_5".
void addElements(Json& description, const std::array<int, 6>& points);

// Return the average card level of the current team, and that of the best team that the player could choose.
int teamLevel(const Player& player);
int levelOfBestTeam(const Player& player);
// Creates a team for the computer: four cards of the same level, and the same points in each element.
Json makeBot(Turn& turn, int level, int elementPoints);
std::string botName(Turn& turn);

void setTeam(Turn& turn);
