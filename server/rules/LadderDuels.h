#pragma once

#include "rules/Turn.h"

// The duels of the ladder. A duel is either against another player or, if nobody else is searching, against a
// bot. The client plays and reports a duel against a bot like any other battle. A duel against a player is
// counted by the server when it ends (see duels/Duels.h), so the client's report only asks for the result.

void startBotDuel(Turn& turn);
void reportDuel(Turn& turn);
// Counts an unfinished duel against a bot as lost.
void loseBotDuel(Turn& turn, const Battle& battle);

// Duels against players.
bool hasDuelStamina(const Player& player, const Tables& tables, Seconds now);
// Takes the stamina for a duel. Ends an open battle on another device first, which may refund some stamina.
void beginLadderDuel(Turn& turn);
// Counts a duel, and stores the result until the client asks for it with `reportDuel`.
void endLadderDuel(Turn& turn, bool hasWon);
