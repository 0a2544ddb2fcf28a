#pragma once

#include <map>
#include <string>

// How much the player has of everything: money, items, cards and their levels. Comparing the two lists shows
// whether the game and its server disagree.
using Belongings = std::map<std::string, int>;

Belongings ownedHere();   // according to the game
Belongings ownedThere();  // according to the server, which must run with `--test`
