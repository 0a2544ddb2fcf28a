// The duels of the ladder. The server itself notices the end of a duel against another player, but a duel
// against a bot only exists on the client. The two kinds of duels therefore call different functions:
//     another player   beginLadderDuel, endLadderDuel (stores the result), reportDuel (returns it)
//     a bot            startBotDuel, reportDuel (counts the result)
#include "rules/LadderDuels.h"

#include <algorithm>

#include "rules/BattleRewards.h"
#include "rules/Chests.h"
#include "rules/Enemies.h"
#include "rules/Grades.h"
#include "rules/Ladder.h"
#include "rules/OpenBattle.h"
#include "rules/Purse.h"
#include "rules/Stamina.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"

namespace {

const Json& rules(const Tables& tables) {
    return tables.server("ladder");
}

// Gives the player the city tokens that were collected during the duel. Returns their number. Without a
// capital, there are none.
int giveTokens(Turn& turn) {
    const auto capital = turn.player.cities.find(turn.player.capital_city);
    if (capital == turn.player.cities.end()) return 0;
    const int tokens =
        std::clamp(turn.integer("get_city_jeton"), 0, rules(turn.tables)["max_city_jeton"].integer());
    capital->second.jeton += tokens;
    return tokens;
}

// Counts a duel and fills the reply to its report. For a duel against a player, `endLadderDuel` stores this
// reply until the client sends the report.
void countDuel(Turn& turn, const Battle& battle, bool hasWon) {
    addResult(turn.tables, turn.player.ladder, hasWon);
    openSlotForGrade(turn);
    const int experience = experienceFor(rules(turn.tables)["exp"], hasWon);
    giveExperience(turn, experience);
    describeLadder(turn);
    turn.data.set("exp", experience);
    countBattle(turn, battle, hasWon);
    countDeed(turn, "duel_ended");
    if (!hasWon) return;
    countDeed(turn, "duel_won");
    if (const Json chest = winChest(turn); chest.isObject()) turn.data.set("get_timingbox", chest);
}

}  // namespace

// --- Duels against bots

void startBotDuel(Turn& turn) {
    requireOpenLadder(turn);
    Battle battle;
    battle.type = Battle::ladder;
    battle.stamina = turn.tables.common("pvp_stamina");
    battle.team = currentTeam(turn.player).cards;
    beginBattle(turn, std::move(battle));
    const int gradesClimbed = lowestGrade(turn.tables) - turn.player.ladder.grade;
    const int elementPoints = rules(turn.tables)["bot"]["nature_for_grade"].integer() * gradesClimbed;
    Json bot = makeBot(turn, levelOfCurrentTeam(turn.player), elementPoints);
    bot.set("name", botName(turn))
        .set("capital", "")
        .set("lv", turn.player.lv)
        .set("picture", turn.dice.below(2));
    turn.data.set("enemy", std::move(bot));
}

// Called when the player has left a duel. Such a duel earns no experience and does not count towards tasks.
void loseBotDuel(Turn& turn, const Battle&) {
    addResult(turn.tables, turn.player.ladder, false);
}

// --- Duels against other players

bool hasDuelStamina(const Player& player, const Tables& tables, Seconds now) {
    Player rested = player;
    recoverStamina(rested, tables, now);
    return rested.stamina >= tables.common("pvp_stamina");
}

void beginLadderDuel(Turn& turn) {
    settleOpenBattle(turn);   // a battle on another device counts as a defeat, or its stamina is refunded
    turn.player.battle = {};  // a late report of that battle no longer counts
    turn.player.ladder.result = {};
    // The player may have spent some stamina on another device since the search (see `hasDuelStamina`).
    spendStamina(turn, std::min(turn.player.stamina, turn.tables.common("pvp_stamina")));
}

// Counts the duel at once. The client reports it a little later, so the reply to this report is stored.
void endLadderDuel(Turn& turn, bool hasWon) {
    Battle battle;
    // The player has fought with this team, unless another device has changed it during the duel.
    battle.team = currentTeam(turn.player).cards;
    countDuel(turn, battle, hasWon);
    turn.player.ladder.result = Json::object({{"data", turn.data}, {"update", turn.update}});
}

// --- The client's report of a duel

namespace {

void reportBotDuel(Turn& turn) {
    const Battle battle = takeBattle(turn, Battle::ladder);
    countDuel(turn, battle, isWon(turn, battle));
    turn.data.set("get_city_jeton", giveTokens(turn));
}

// Returns the stored result. If the client asks again, the result is the same, and the tokens are not given
// twice.
void reportPlayerDuel(Turn& turn) {
    Json& result = turn.player.ladder.result;
    requirePossible(result.isObject(), "This battle is already over.");
    Json& data = result.member("data");
    if (!data.has("get_city_jeton")) data.set("get_city_jeton", giveTokens(turn));
    turn.data = data;
    turn.update = result["update"];
}

}  // namespace

void reportDuel(Turn& turn) {
    turn.isBattleOver = true;
    if (turn.flag("is_bot")) {
        reportBotDuel(turn);
    } else {
        reportPlayerDuel(turn);
    }
}
