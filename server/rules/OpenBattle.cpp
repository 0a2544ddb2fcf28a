#include "rules/OpenBattle.h"

#include <algorithm>

#include "rules/Arena.h"
#include "rules/CityWar.h"
#include "rules/Fame.h"
#include "rules/Ladder.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"

namespace {

constexpr Seconds shortestBattle = 5;

using LossFunction = void (*)(Turn&, const Battle&);

// Returns the function that counts a battle of this type as lost. Returns null if a defeat costs only
// stamina.
LossFunction lossFunctionOf(const std::string& type) {
    constexpr std::pair<std::string_view, LossFunction> functions[] = {{"arena", loseArenaFight},
                                                                       {"ladder", loseBotDuel},
                                                                       {"invade", loseWarFight},
                                                                       {"defense", loseWarFight}};
    const auto own = std::ranges::find(functions, type, &std::pair<std::string_view, LossFunction>::first);
    return own == std::end(functions) ? nullptr : own->second;
}

}  // namespace

void beginBattle(Turn& turn, Battle battle) {
    loseOpenBattle(turn);
    returnStamina(turn);
    spendStamina(turn, battle.stamina);
    battle.began = turn.now;
    battle.number = ++turn.player.battles;
    turn.data.set("battle", battle.number);
    turn.player.battle = std::move(battle);
}

void returnStamina(Turn& turn) {
    Battle& battle = turn.player.battle;
    if (lossFunctionOf(battle.type)) return;
    const int priceOfDefeat = turn.tables.server("battle")["lost_stamina_kept"].integer();
    const int refund = std::max(battle.stamina - battle.returned - priceOfDefeat, 0);
    giveStamina(turn, refund);
    battle.returned += refund;
}

Battle takeBattle(Turn& turn, const char* type) {
    const Battle& open = turn.player.battle;
    const bool isAnother = turn.request.has("battle") && turn.integer("battle") != open.number;
    if (open.type.empty() || open.type != type || isAnother) reject("This battle is already over.");
    Battle battle = std::exchange(turn.player.battle, {});
    // The player had only lost the connection, so the refund is taken back.
    spendStamina(turn, std::min(battle.returned, turn.player.stamina));
    return battle;
}

bool isWon(const Turn& turn, const Battle& battle) {
    // If the clock has gone back since the start, the duration is unknown.
    const bool isTooQuick = turn.now >= battle.began && turn.now - battle.began < shortestBattle;
    return turn.flag("win") && (turn.isTest || !isTooQuick);
}

void loseOpenBattle(Turn& turn) {
    const LossFunction countAsLost = lossFunctionOf(turn.player.battle.type);
    if (countAsLost) countAsLost(turn, std::exchange(turn.player.battle, {}));
}

int battleAtStake(const Player& player) {
    return lossFunctionOf(player.battle.type) ? player.battle.number : 0;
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
