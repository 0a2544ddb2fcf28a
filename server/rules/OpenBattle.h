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
// one, sends the client back to its login screen. Otherwise, it would be stuck in the battle.
Battle takeBattle(Turn& turn, const char* type);
// True if the client reports a victory. Victories within the first few seconds are not believed.
bool isWon(const Turn& turn, const Battle& battle);

// Counts an unfinished battle as lost if a defeat costs more than stamina. Called when another battle starts,
// and when the player opens the arena, the ladder or the city war.
void loseOpenBattle(Turn& turn);
// Returns the number of the battle that `loseOpenBattle` would count as lost, or 0.
int numberOfBattleAtStake(const Player& player);
// Refunds the stamina of an unfinished battle, except for the price of a defeat, if a defeat costs nothing
// else. Called at login and when another battle starts. If the client still reports the end of the battle
// later, `takeBattle` takes the refund back.
void refundOpenBattle(Turn& turn);
// Returns how much of its stamina a lost battle costs.
int staminaForDefeat(const Turn& turn, const Battle& battle);

// Gives the reward of a battle and adds it to the reply, because the client shows it after the battle.
void giveAndReport(Turn& turn, const Json& award);
// Counts a battle for tasks and, after a victory, for the favour of its `team`.
void countBattle(Turn& turn, const Battle& battle, bool hasWon);
// Returns the experience for a battle. `table` contains the amounts for a victory and for a defeat.
int experienceFor(const Json& table, bool hasWon);
