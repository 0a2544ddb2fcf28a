#pragma once

#include <string>

#include "rules/Turn.h"

// Reputation in cities and favour with heroes. Mails tell the player about both.

// Adds reputation in the capital, if there is one. Each rank improves the bonus of the city's flag.
void giveReputation(Turn& turn, int reputation);
// Counts a victory for each card of the team. This raises its favour, which unlocks skills.
void countVictory(Turn& turn, const Slots& cards);

// Sends the mail of a city that has just been conquered.
void sendConquestMail(Turn& turn, const std::string& city);
// Sends the mail that celebrates the conquest of all cities, if it is due and has not been sent yet. Also
// called at each login, for players who conquered all cities before this mail existed.
void sendMailForAllCities(Turn& turn);
