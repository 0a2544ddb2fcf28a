// The end of a battle, for all types: rewards, experience and progress in tasks.
#include "rules/BattleRewards.h"

#include "rules/Fame.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"

void giveAndReport(Turn& turn, const Json& award) {
    give(turn, award);
    turn.data.merge(award);
}

void countBattle(Turn& turn, const Battle& battle, bool hasWon) {
    countDeed(turn, "battle_fought");
    if (hasWon) countVictory(turn, battle.team);
}

int experienceFor(const Json& amounts, bool hasWon) {
    const int victory = amounts[0].integer(), defeat = amounts[1].integer();
    return hasWon ? victory : defeat;
}
