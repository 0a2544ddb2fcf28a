#pragma once

#include <vector>

#include "Forward.h"

// Functions for the replies to the requests that start and end battles. Levels and favour values are read by
// position. A missing level counts as 1, a missing favour value as 0.

std::vector<int> levelsOf(Json list);

// Gives the opponent a new army of these cards.
void createOpponentArmy(Master* side, Json ids, const std::vector<int>& levels);

// Reads the opponent's elements, "nature_0" to "nature_5".
void readNatures(Master* side, Json enemy);

// Reads an opponent whose cards have their own levels ("card_lv") and favour values ("card_favor"), and who
// fights under the flag of a city ("team_index").
void createOpponentPlayer(Master* side, Json enemy);

// Reads the experience that the player has won, and adds it to the amount that they had before the battle.
void readExperience(Json award);
