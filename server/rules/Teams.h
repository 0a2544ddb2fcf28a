#pragma once

#include <string>

#include "rules/Turn.h"

// Four cards and the city whose flag they carry: reading them from a request, saving them, describing them to
// an opponent, and making up teams for the computer.

Team currentTeam(const Player& player);
const Team& firstTeam(const Player& player);  // that has cards
// The request's "new_team".
Slots requestedTeam(const Turn& turn);
// The flag that a request names, "0" for none. Refuses a city that the player has not conquered.
std::string flagFrom(const Turn& turn, const std::string& flag);
// Refuses a team without cards, and one with more copies than the player owns.
void requireOwned(const Turn& turn, const Slots& cards);
// How many copies of a card stand in the fullest of the saved teams.
int copiesInTeams(const Player& player, const std::string& card);
// After copies of a card were spent: takes it out of the slots for which copies are missing, the last slot
// first. Refuses what would leave the current team empty.
void leaveSlots(Turn& turn, const std::string& card);
// Checks and saves one of the numbered teams and makes it the current one.
void saveTeam(Turn& turn, int index, const Slots& cards, const std::string& flag);

// What a client reads of an opponent: "team", "card_lv" for each place, "card_favor" for each card, the
// elements, the strength of flag and capital.
Json describeTeam(const Player& player, const Team& team);
// The average level of the current team, and that of his four best.
int teamLevel(const Player& player);
int bestLevel(const Player& player);
// A made-up opponent: four cards of one level that the computer plays well.
Json makeBot(Turn& turn, int level, int nature);
std::string botName(Turn& turn);

void setTeam(Turn& turn);
