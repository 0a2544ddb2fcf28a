#pragma once

#include "rules/Turn.h"

// The player's current battle, from its start until the client reports its end. This report may arrive late,
// even after another login. It counts unless one of the functions below has closed the battle before.

// Starts a battle: takes the stamina and stores the battle instead of any earlier one. The reply contains its
// number.
void beginBattle(Turn& turn, Battle battle);
// Ends the current battle and returns it. If the report is about another battle or there is none, the client
// is sent back to its login screen, because it could not leave the battle otherwise.
Battle takeBattle(Turn& turn, const char* type);
// True if the client reports a victory. Victories within the first few seconds are not believed.
bool isWon(const Turn& turn, const Battle& battle);

// Counts an unfinished battle as lost if a defeat costs more than stamina. This way, players cannot avoid a
// defeat by closing the game. Called when another battle starts, and when the player opens the arena, the
// ladder or the city war.
void loseOpenBattle(Turn& turn);
// Returns the number of the battle that `loseOpenBattle` would count as lost, or 0.
int battleAtStake(const Player& player);
// For all other unfinished battles: refunds the stamina except for the price of a defeat. Called at login and
// when another battle starts. If the client still reports the end of the battle later, the refund is taken
// back.
void returnStamina(Turn& turn);

// Gives the reward of a battle and adds it to the reply.
void giveForBattle(Turn& turn, const Json& award);
// Counts a battle for tasks and, after a victory, for the favour of the cards.
void countBattle(Turn& turn, const Battle& battle, bool isWon);
// Returns the experience for a battle from a pair [won, lost].
int experienceFor(const Json& pair, bool isWon);
