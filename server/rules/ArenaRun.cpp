// Finds the run that a request is about. A player can have one run in each of the two arenas.
#include "rules/ArenaRun.h"

bool isElite(const Turn& turn) {
    return turn.text("kind") == "pvp";
}

// Returns the player's run in the arena that a request names.
ArenaRun& requestedRun(Turn& turn) {
    requirePossible(isElite(turn) || turn.text("kind") == "pve", "There is no such arena.");
    requireLevel(turn, turn.tables.common("open_arena_lv"), "The arena");
    return isElite(turn) ? turn.player.pvp : turn.player.pve;
}
