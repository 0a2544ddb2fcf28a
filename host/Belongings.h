#pragma once

#include <map>
#include <string>

class JsonDocument;

// Everything the player has: money, items, cards and their levels. Comparing the game's list with the
// server's shows whether they disagree.
using Belongings = std::map<std::string, int>;

Belongings ownedInGame();  // according to the game

// The server must run with `--test` for these functions.
Belongings ownedOnServer();     // according to the server
JsonDocument recordOnServer();  // the server's whole record of the player
