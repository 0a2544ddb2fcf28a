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

using Loss = void (*)(Turn&, const Battle&);

// Null for a battle that costs nothing but stamina.
Loss lossOf(const std::string& type) {
    constexpr std::pair<std::string_view, Loss> losses[] = {{"arena", loseArenaFight},
                                                            {"ladder", loseBotDuel},
                                                            {"invade", loseWarFight},
                                                            {"defense", loseWarFight}};
    const auto own = std::ranges::find(losses, type, &std::pair<std::string_view, Loss>::first);
    return own == std::end(losses) ? nullptr : own->second;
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
    if (lossOf(battle.type)) return;
    const int kept = turn.tables.server("battle")["lost_stamina_kept"].integer();
    const int spare = std::max(battle.stamina - battle.returned - kept, 0);
    giveStamina(turn, spare);
    battle.returned += spare;
}

Battle takeBattle(Turn& turn, const char* type) {
    const Battle& open = turn.player.battle;
    const bool isAnother = turn.request.has("battle") && turn.integer("battle") != open.number;
    if (open.type.empty() || open.type != type || isAnother) reject("This battle is already over.");
    Battle battle = std::exchange(turn.player.battle, {});
    spendStamina(turn, std::min(battle.returned, turn.player.stamina));  // he had only lost his line
    return battle;
}

bool isWon(const Turn& turn, const Battle& battle) {
    // A clock that went back meanwhile says nothing.
    const bool isTooQuick = turn.now >= battle.began && turn.now - battle.began < quickestVictory;
    return turn.flag("win") && (turn.isTest || !isTooQuick);
}

void loseOpenBattle(Turn& turn) {
    if (const Loss lose = lossOf(turn.player.battle.type)) lose(turn, std::exchange(turn.player.battle, {}));
}

int battleAtStake(const Player& player) {
    return lossOf(player.battle.type) ? player.battle.number : 0;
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
