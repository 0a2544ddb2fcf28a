#pragma once

#include <map>
#include <string>

// Everything the player has: money, items, cards and their levels. Comparing the game's list with the
// server's shows whether they disagree.
using Belongings = std::map<std::string, int>;

Belongings ownedHere();   // according to the game
Belongings ownedThere();  // according to the server, which must run with `--test`
