#pragma once

#include "rules/Turn.h"

// True if a request is about the elite arena.
bool isElite(const Turn& turn);
// Returns the player's run in the arena that a request names.
ArenaRun& requestedRun(Turn& turn);
