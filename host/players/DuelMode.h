#pragma once

// The two kinds of duels against other players.
enum class DuelMode { Ladder, EliteArena };

// Does what the buttons on the way to a duel do: asks the server for the screen on which the player chooses a
// team. If a search on the ladder takes longer than `secondsUntilComputer`, the game offers a computer
// opponent.
void askForDuelScreen(DuelMode mode, int secondsUntilComputer);
