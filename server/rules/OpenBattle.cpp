// The player's current battle, from its start until the client reports its end. If the client does not report
// it, for example because the player has closed the game, there are two cases:
// - If a defeat costs the player more than stamina, the battle counts as lost.
// - Otherwise, the next login refunds the stamina, except for the part that a defeat costs. The client can
//   still report the end of the battle later, for example after a lost connection. The player then pays the
//   refunded stamina again.
#include "rules/OpenBattle.h"

#include <algorithm>

#include "rules/Arena.h"
#include "rules/CityWar.h"
#include "rules/LadderDuels.h"
#include "rules/Stamina.h"

namespace {

constexpr Seconds shortestBattle = 5;  // only a modified client reports a victory earlier

// A type of battle that is lost if the player leaves it. `lose` deducts everything that a defeat costs
// besides stamina.
struct Stake {
    std::string_view type;
    void (*lose)(Turn&, const Battle&);
};
constexpr Stake stakes[] = {{Battle::arena, loseArenaFight},
                            {Battle::ladder, loseBotDuel},  // the server itself runs duels between players
                            {Battle::invasion, loseWarFight},
                            {Battle::revenge, loseWarFight}};

// Returns null if a defeat costs only stamina, or if there is no battle.
const Stake* stakeOf(const Battle& battle) {
    const auto found = std::ranges::find(stakes, battle.type, &Stake::type);
    return found == std::end(stakes) ? nullptr : found;
}

}  // namespace

void beginBattle(Turn& turn, Battle battle) {
    settleOpenBattle(turn);
    spendStamina(turn, battle.stamina);
    battle.began = turn.now;
    battle.number = ++turn.player.battles;
    turn.data.set("battle", battle.number);
    turn.player.battle = std::move(battle);
}

Battle takeBattle(Turn& turn, const char* type) {
    const Battle& open = turn.player.battle;
    const bool isAnother = turn.request.has("battle") && turn.integer("battle") != open.number;
    requirePossible(!open.type.empty() && open.type == type && !isAnother, "This battle is already over.");
    Battle battle = std::exchange(turn.player.battle, {});
    // Takes back the stamina that a login has refunded, or as much of it as the player still has.
    spendStamina(turn, std::min(battle.returned, turn.player.stamina));
    return battle;
}

bool isWon(const Turn& turn, const Battle& battle) {
    // If the clock has gone back since the start, the duration is unknown.
    const bool isTooQuick = turn.now >= battle.began && turn.now - battle.began < shortestBattle;
    return turn.flag("win") && (turn.isTest || !isTooQuick);
}

void settleOpenBattle(Turn& turn) {
    const bool isAtStake = stakeOf(turn.player.battle) != nullptr;
    if (isAtStake) {
        loseOpenBattle(turn);
    } else {
        refundOpenBattle(turn);
    }
}

void loseOpenBattle(Turn& turn) {
    const Stake* stake = stakeOf(turn.player.battle);
    if (!stake) return;
    const Battle battle = std::exchange(turn.player.battle, {});
    stake->lose(turn, battle);
}

int numberOfBattleAtStake(const Player& player) {
    return stakeOf(player.battle) ? player.battle.number : 0;
}

void refundOpenBattle(Turn& turn) {
    Battle& battle = turn.player.battle;
    if (battle.type.empty() || stakeOf(battle)) return;
    const int refundable = battle.stamina - staminaLostByDefeat(turn, battle);
    const int refund = std::max(0, refundable - battle.returned);  // earlier logins may have refunded it
    giveStamina(turn, refund);
    battle.returned += refund;
}

int staminaLostByDefeat(const Turn& turn, const Battle& battle) {
    return std::min(battle.stamina, turn.tables.server("battle")["lost_stamina_kept"].integer());
}
