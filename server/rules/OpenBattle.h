#pragma once

#include "rules/Turn.h"

// The one battle that a player is fighting, whatever its kind: from its start until he reports its end. The
// report may come late, even after a new login, and counts as long as nothing below has closed the battle.

// Takes the battle's stamina and remembers it, in place of any other. The reply names its number.
void beginBattle(Turn& turn, Battle battle);
// Takes the remembered battle out of the player's record. A battle that is not remembered cannot be ended:
// the client goes back to its login screen, since nothing else would free it from the battle. Nor does a late
// report end another battle than its own.
Battle takeBattle(Turn& turn, const char* type);
// What the request says of its end. Nobody wins within a few seconds.
bool isWon(const Turn& turn, const Battle& battle);

// Where a defeat costs something, a battle that nobody has ended is lost: to close the game is no way out.
// Called when any other battle begins, and when the run, the ladder or the war is looked at.
void loseOpenBattle(Turn& turn);
// Its number, while it can be lost so; else 0.
int battleAtStake(const Player& player);
// Whoever closes the game in any other battle has given it up, and pays no more for it. Called when he logs
// in again and when another battle begins; should the end of this one still be reported, it costs what it
// did.
void returnStamina(Turn& turn);

// Gives the award of an ended battle and names it in the reply.
void giveForBattle(Turn& turn, const Json& award);
// What every ended battle counts.
void countBattle(Turn& turn, const Battle& battle, bool isWon);
// [won, lost] experience of a kind of battle.
int experienceFor(const Json& pair, bool isWon);
