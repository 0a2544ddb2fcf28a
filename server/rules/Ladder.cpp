// The ladder. The server itself notices the end of a duel against another player, but a duel against a bot
// only exists on the client. The two kinds of duels therefore call different functions:
//     another player   beginLadderDuel, endLadderDuel (stores the result), reportDuel (returns it)
//     a bot            startBotDuel, reportDuel (counts the result)
// Grades.cpp contains the rules for stars and grades. Grade 1 is the best, so a lower grade has a larger
// number.
#include "rules/Ladder.h"

#include <algorithm>

#include "rules/BattleRewards.h"
#include "rules/Chests.h"
#include "rules/Enemies.h"
#include "rules/Grades.h"
#include "rules/Mails.h"
#include "rules/OpenBattle.h"
#include "rules/Purse.h"
#include "rules/Stamina.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"

namespace {

constexpr int maxTops = 50;  // the number of players on the leaderboard

const Json& rules(const Tables& tables) {
    return tables.server("ladder");
}

// Adds the player's grade and stars to the reply.
void describeLadder(Turn& turn) {
    const Ladder& ladder = turn.player.ladder;
    turn.data.set("grade", ladder.grade)
        .set("light_star", ladder.stars)
        .set("shade_star", missingStars(turn.tables, ladder));
}

void requireOpen(const Turn& turn) {
    requireLevel(turn, turn.tables.common("open_pvp_lv"), "The ladder");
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

// Returns the player's rank, or 0 if the player has none.
int shownRank(const Turn& turn, const std::vector<Store::Rank>& tops) {
    const Player& player = turn.player;
    if (!player.ladder.isRanked()) return 0;
    // Players with equal points share a rank, but the leaderboard shows them one below the other.
    const auto own = std::ranges::find(tops, player.name, &Store::Rank::name);  // names are unique
    if (own != tops.end()) return static_cast<int>(own - tops.begin()) + 1;
    return turn.store.ladderRank(player.ladder.points);
}

}  // namespace

// --- Seasons and new rules

void endLadderSeason(Turn& turn) {
    Ladder& ladder = turn.player.ladder;
    const Json& rule = rules(turn.tables);
    if (ladder.duels > 0) {
        const int gradesReached = lowestGrade(turn.tables) + 1 - ladder.grade;
        const int diamonds = rule["season_diamond"].integer() * gradesReached;
        sendMail(turn, "ladder", {{"%d", std::to_string(ladder.grade)}},
                 Json::object({{"diamond", diamonds}}));
    }
    ladder.duels = 0;
    lowerGrade(turn.tables, ladder, rule["season_grades_back"].integer());
}

// Called when the server starts. The database contains a hash of the table for which the players were last
// updated. If another build calculates another hash, the players are updated again, which does no harm.
void updateStarsOfAll(const Tables& tables, Store& store) {
    const std::string starsOfGrades = rules(tables)["stars"].write();
    const auto hash = static_cast<std::int64_t>(std::hash<std::string>()(starsOfGrades));
    const bool haveChanged = store.value("ladder_stars") != hash;
    if (!haveChanged) return;
    Store::Transaction transaction(store);
    for (const std::string& uid : store.climbers(lowestGrade(tables))) {
        auto player = store.player(uid);
        if (!player) continue;
        limitStars(tables, player->ladder);
        store.save(*player);
    }
    store.setValue("ladder_stars", hash);
    transaction.commit();
}

// --- The screen of the ladder

void showLadder(Turn& turn) {
    requireOpen(turn);
    loseOpenBattle(turn);
    describeLadder(turn);
}

void showLadderTops(Turn& turn) {
    const int points = turn.player.ladder.points;
    const auto tops = turn.store.ladderTops(maxTops);
    Json list = Json::list();
    for (const Store::Rank& top : tops) {
        list.add(
            Json::object({{"lv", top.lv}, {"star", top.stars}, {"grade", top.grade}, {"name", top.name}}));
    }
    turn.data.set("tops", list)
        .set("self_star", turn.player.ladder.stars)
        .set("star_gap", turn.store.ladderPointsAbove(points).value_or(points) - points)
        .set("self_rank", shownRank(turn, tops));
}

// --- Duels against bots

void startBotDuel(Turn& turn) {
    requireOpen(turn);
    Battle battle;
    battle.type = "ladder";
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
    turn.player.battle = {};  // if another device reports the end of that battle later, it no longer counts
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
    const Battle battle = takeBattle(turn, "ladder");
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
