#pragma once

#include "rules/Turn.h"

// The war between the capitals of the players. An attacker fights the team that another player has chosen as
// defenders, or that player's first team. Afterwards, cups, tokens and gold change on both sides. Every
// Monday, a new war starts.
//
// A player who was defeated can take revenge once: attack the attacker. The client calls this "defense".

void showWar(Turn& turn);
void setWatchTeam(Turn& turn);
void findOpponent(Turn& turn);
void startInvasion(Turn& turn);
void startRevenge(Turn& turn);
void endInvasion(Turn& turn);
void endRevenge(Turn& turn);
// Counts an unfinished attack or revenge as lost.
void loseWarFight(Turn& turn, const Battle& battle);

// Ends the war of the week: sends the reward for the player's rank by mail and moves the cups halfway back to
// the initial number.
void endWar(Turn& turn, int rank);
