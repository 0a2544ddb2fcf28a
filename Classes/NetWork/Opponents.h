#pragma once

#include <vector>

#include "Forward.h"

// What the replies that bring an opponent have in common. Lists beside his team are read by position: a
// missing level is 1, a missing favour 0.

std::vector<int> levelsOf(Json list);

// The side gets a new army of these cards.
void meetArmy(Master* side, Json ids, const std::vector<int>& levels);

// "nature_0" to "nature_5"
void readNatures(Master* side, Json enemy);

// An opponent with levels and favours of his own, his army flag and his city: "card_lv", "card_favor",
// "team_index" and so on.
void meetPlayer(Master* side, Json enemy);
