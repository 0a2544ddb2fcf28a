#pragma once

#include "rules/Turn.h"

// The draft arena. A run is four picks, then battles with the picked cards until two are lost or ten are won,
// then an award. The normal arena ("pve") is fought here; the elite one ("pvp") in duels with other players.

// Somebody else has come so far that the player could meet him in the elite arena. Whoever has hosted has his
// friends in the store, and meets none of them while he plays alone.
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

// A battle of the normal run whose end was never reported.
void loseArenaFight(Turn& turn, const Battle& battle);
// The end of a duel of the elite run, as the duel server saw it. There is no request for it.
void endEliteDuel(Turn& turn, bool isWon);
