#pragma once

#include "rules/Turn.h"

// The war between the players' capitals. Attackers fight the defenders that another player left behind, or
// his first team; both sides' cups, tokens and gold change at the end. Every Monday a new war begins.

void showWar(Turn& turn);
void findOpponent(Turn& turn);
void showWarHistory(Turn& turn);
void setWatchTeam(Turn& turn);
void startInvasion(Turn& turn);
void startDefense(Turn& turn);
void endInvasion(Turn& turn);
void endDefense(Turn& turn);
// An attack or revenge whose end was never reported.
void loseWarFight(Turn& turn, const Battle& battle);

// The end of the week: an award for the place by mail, and cups move half way back.
void endWar(Turn& turn, int rank);
