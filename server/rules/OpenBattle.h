#pragma once

#include "rules/Turn.h"

// The player's current battle, from its start until the client reports its end. This report may arrive late,
// even after another login. It counts unless one of the functions below has closed the battle before.
//
// Players must not avoid a defeat by closing the game. In the arena, on the ladder and in the city war, an
// unfinished battle therefore counts as lost. In all other battles, a defeat costs only stamina. There, the
// player gets the rest of the stamina back, and can still finish the battle after losing the connection.

// Starts a battle: takes the stamina and stores the battle instead of any earlier one. The reply contains its
// number.
void beginBattle(Turn& turn, Battle battle);
// Ends the current battle and returns it. If there is no current battle, or the report is about a different
// one, sends the client back to its login screen, because it would otherwise be stuck in the battle.
Battle takeBattle(Turn& turn, const char* type);
// True if the client reports a victory. Victories within the first few seconds are not believed.
bool isWon(const Turn& turn, const Battle& battle);

// Closes an unfinished battle before another one starts: counts it as lost or refunds its stamina.
void settleOpenBattle(Turn& turn);
// Counts an unfinished battle as lost if a defeat costs the player something besides stamina. Called when the
// player opens the arena, the ladder or the city war.
void loseOpenBattle(Turn& turn);
// Returns the number of the battle that `loseOpenBattle` would count as lost, or 0.
int numberOfBattleAtStake(const Player& player);
// Called at login. Refunds the stamina of an unfinished battle, except for the part that a defeat costs. Does
// nothing if a defeat costs more than stamina. If the client reports the end of the battle after all,
// `takeBattle` takes the refund back.
void refundOpenBattle(Turn& turn);
// Returns the part of a battle's stamina that a defeat costs.
int staminaLostByDefeat(const Turn& turn, const Battle& battle);
