#pragma once

#include <map>
#include <string>

// Everything the player has: money, items, cards and their levels. Comparing the game's list with the
// server's shows whether they disagree.
using Belongings = std::map<std::string, int>;

Belongings ownedInGame();    // according to the game
Belongings ownedOnServer();  // according to the server, which must run with `--test`
