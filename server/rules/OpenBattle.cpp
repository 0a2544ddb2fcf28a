#include "rules/OpenBattle.h"

#include <algorithm>

#include "rules/Arena.h"
#include "rules/CityWar.h"
#include "rules/Fame.h"
#include "rules/Ladder.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"

namespace {

constexpr Seconds quickestVictory = 5;

// Who closes the game in a battle that costs nothing else has given it up, and pays no more for it.
void returnStamina(Turn& turn) {
    const int kept = turn.tables.server("battle")["lost_stamina_kept"].integer();
    giveStamina(turn, std::max(turn.player.battle.stamina - kept, 0));
}

}  // namespace

void beginBattle(Turn& turn, Battle battle) {
    loseOpenBattle(turn);
    returnStamina(turn);
    spendStamina(turn, battle.stamina);
    battle.began = turn.now;
    turn.player.battle = std::move(battle);
}

Battle takeBattle(Turn& turn, const char* type) {
    if (turn.player.battle.type.empty() || turn.player.battle.type != type)
        reject("This battle is already over.");
    return std::exchange(turn.player.battle, {});
}

bool isWon(const Turn& turn, const Battle& battle) {
    // A clock that went back meanwhile says nothing.
    const bool isTooQuick = turn.now >= battle.began && turn.now - battle.began < quickestVictory;
    return turn.flag("win") && (turn.isTest || !isTooQuick);
}

void loseOpenBattle(Turn& turn) {
    constexpr std::pair<std::string_view, void (*)(Turn&, const Battle&)> defeats[] = {
        {"arena", loseArenaFight},
        {"ladder", loseBotDuel},
        {"invade", loseWarFight},
        {"defense", loseWarFight}};
    for (const auto& [type, lose] : defeats) {
        if (turn.player.battle.type == type) return lose(turn, std::exchange(turn.player.battle, {}));
    }
}

void giveForBattle(Turn& turn, const Json& award) {
    give(turn, award);
    turn.data.merge(award);
}

void countBattle(Turn& turn, const Battle& battle, bool isWon) {
    countDeed(turn, "battle_fought");
    if (isWon) countVictory(turn, battle.team);
}

int experienceFor(const Json& pair, bool isWon) {
    return pair[isWon ? 0 : 1].integer();
}
