#pragma once

#include <string>

#include "rules/Turn.h"

// A player's own teams: four cards and a flag (see `Team` in store/Player.h). Teams share copies of cards: a
// card that the player owns once can be in every team.

Team currentTeam(const Player& player);
// Returns the index of the first saved team that has cards, or nothing if all are empty.
std::optional<std::size_t> firstUsableTeam(const Player& player);
// True if the team has a flag. The flag "0" only counts after the player has conquered city 0.
bool hasFlag(const Player& player, const Team& team);

// Returns the "new_team" of a request.
Slots requestedTeam(const Turn& turn);
// Returns the flag that a request names, or "0" if it names none. Refuses a city that the player has not
// conquered.
std::string flagFrom(const Turn& turn, const std::string& flag);
// Refuses a team that is empty or has more copies of a card than the player owns.
void requireUsableTeam(const Turn& turn, const Slots& cards);
// Checks and saves a team, which becomes the current one.
void saveTeam(Turn& turn, int index, const Slots& cards, const std::string& flag);

// Returns the highest number of copies of a card in any one team.
int mostCopiesInOneTeam(const Player& player, const std::string& card);
// Call this after reducing the player's copies of a card. Removes the missing copies from all teams, starting
// with the last slot. Refuses the request if the current team would be empty. All earlier changes are then
// discarded, too.
void removeLostCopiesFromTeams(Turn& turn, const std::string& card);

// The request that saves a team.
void setTeam(Turn& turn);
