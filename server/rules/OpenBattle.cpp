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

struct Loss {
    std::string_view type;
    void (*count)(Turn&, const Battle&);
};

// How a battle is counted as lost, for all types in which a defeat costs more than stamina.
constexpr Loss losses[] = {
    {"arena", loseArenaFight}, {"ladder", loseBotDuel}, {"invade", loseWarFight}, {"defense", loseWarFight}};

const Loss* lossOf(const Battle& battle) {
    const auto found = std::ranges::find(losses, battle.type, &Loss::type);
    return found == std::end(losses) ? nullptr : found;
}

bool costsOnlyStamina(const Battle& battle) {
    return !lossOf(battle);
}

}  // namespace

void beginBattle(Turn& turn, Battle battle) {
    loseOpenBattle(turn);
    refundOpenBattle(turn);
    spendStamina(turn, battle.stamina);
    battle.began = turn.now;
    battle.number = ++turn.player.battles;
    turn.data.set("battle", battle.number);
    turn.player.battle = std::move(battle);
}

Battle takeBattle(Turn& turn, const char* type) {
    const Battle& open = turn.player.battle;
    const bool isAnother = turn.request.has("battle") && turn.integer("battle") != open.number;
    if (open.type.empty() || open.type != type || isAnother)
        throw ImpossibleRequest("This battle is already over.");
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
    const Loss* loss = lossOf(turn.player.battle);
    if (!loss) return;
    const Battle battle = std::exchange(turn.player.battle, {});
    loss->count(turn, battle);
}

int numberOfBattleAtStake(const Player& player) {
    return costsOnlyStamina(player.battle) ? 0 : player.battle.number;
}

void refundOpenBattle(Turn& turn) {
    Battle& battle = turn.player.battle;
    if (!costsOnlyStamina(battle)) return;
    const int refund = std::max(battle.stamina - battle.returned - staminaForDefeat(turn, battle), 0);
    giveStamina(turn, refund);
    battle.returned += refund;
}

int staminaForDefeat(const Turn& turn, const Battle& battle) {
    return std::min(battle.stamina, turn.tables.server("battle")["lost_stamina_kept"].integer());
}

void giveAndReport(Turn& turn, const Json& award) {
    give(turn, award);
    turn.data.merge(award);
}

void countBattle(Turn& turn, const Battle& battle, bool hasWon) {
    countDeed(turn, "battle_fought");
    if (hasWon) countVictory(turn, battle.team);
}

int experienceFor(const Json& table, bool hasWon) {
    return table[hasWon ? 0 : 1].integer();
}
