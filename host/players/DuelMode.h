#pragma once

// The two kinds of duels against other players.
enum class DuelMode { Ladder, EliteArena };

// Asks the server for the screen on which the player chooses a team for a duel, as the game's buttons do. If
// a search on the ladder takes longer than `secondsUntilComputer`, the game offers a computer opponent.
void askForDuelScreen(DuelMode mode, int secondsUntilComputer);
