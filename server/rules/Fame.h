#pragma once

#include <string>

#include "rules/Turn.h"

// What the people of the coast think of the player. He hears of it by letter.

// Fame in the capital, if there is one. Each rank makes the city's flag stronger.
void giveReputation(Turn& turn, int reputation);
// Counts a won battle for each card of the team: they grow fond of the player, and learn something by it.
void countVictory(Turn& turn, const Slots& cards);

// The letter of a city that was just conquered.
void thankFor(Turn& turn, const std::string& city);
// The last city's letter thanks for all lamps: it comes once, when the last of them burns. Asked at each
// login, too, for whoever lit them before there was such a letter.
void sendLastLetter(Turn& turn);
