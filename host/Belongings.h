#pragma once

#include <map>
#include <string>

// What the player owns, as either side knows it: money, items, cards and their levels.
using Belongings = std::map<std::string, int>;

Belongings ownedHere();
Belongings ownedThere();  // only a server that is started with `--test` tells it
