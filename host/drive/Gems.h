#pragma once

#include <string>
#include <vector>

// True while gems are moving, or while the player cannot touch them for another reason.
bool isBattleBusy();

// Changes the colours of the lowest rows of gems in the current battle. The last of `rows` is the bottom
// row. Each digit is a `GemColour`; "." keeps the gem. Returns "", or the reason if it has failed, for
// example because the battle is busy.
std::string setGems(const std::vector<std::string>& rows);
