#pragma once

#include "rules/Turn.h"

// The arena. In a run, the player picks four cards and fights with them until ten battles are won or two are
// lost, and then gets a reward. In the normal arena ("pve"), the opponents are bots. In the elite arena
// ("pvp"), they are other players (see duels/Duels.h). The player can have one run in each arena.

// True if another player has reached the level for the elite arena. Always false on a server that a game has
// started for itself, because the other players in its database cannot join.
bool hasEliteRivals(const Turn& turn);

void checkArena(Turn& turn);
void newArena(Turn& turn);
void selectCard(Turn& turn);
void cancelArena(Turn& turn);
void getArenaAward(Turn& turn);
void viewArenaAward(Turn& turn);
void startArenaFight(Turn& turn);
void endArenaFight(Turn& turn);
void setArenaTeam(Turn& turn);
void buyDiscountCards(Turn& turn);

// Counts an unfinished battle of a normal run as lost. It brings no experience and no progress in tasks.
void loseArenaFight(Turn& turn, const Battle& battle);
// Counts a duel of an elite run. The duel calls this itself, because there is no request for it.
void endEliteDuel(Turn& turn, bool hasWon);
