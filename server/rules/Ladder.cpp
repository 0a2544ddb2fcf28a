#include "rules/Ladder.h"

#include <algorithm>

#include "rules/Chests.h"
#include "rules/Mails.h"
#include "rules/OpenBattle.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"

namespace {

constexpr int bestGrade = 1;
constexpr int maxTops = 50;

const Json& rules(const Tables& tables) {
    return tables.server("ladder");
}

int lowestGrade(const Tables& tables) {
    return rules(tables)["grades"].integer();
}

int starsOf(const Tables& tables, int grade) {
    return std::max(1, rules(tables)["stars"][grade - 1].integer());
}

bool isSafe(const Tables& tables, int grade) {
    const auto& grades = rules(tables)["safe_grades"].items();
    return grade >= lowestGrade(tables) || std::ranges::count(grades, Json(grade)) > 0;
}

void countPoints(const Tables& tables, Ladder& ladder) {
    ladder.points = ladder.stars;
    for (int grade = lowestGrade(tables); grade > ladder.grade; --grade) {
        ladder.points += starsOf(tables, grade);
    }
}

// Players of the best grade may have any number of stars.
void limitStars(const Tables& tables, Ladder& ladder) {
    if (ladder.grade > bestGrade) ladder.stars = std::min(ladder.stars, starsOf(tables, ladder.grade));
    countPoints(tables, ladder);
}

void describe(const Turn& turn, Json& data) {
    const Ladder& ladder = turn.player.ladder;
    const int missingStars =
        ladder.grade == bestGrade ? 0 : starsOf(turn.tables, ladder.grade) - ladder.stars;
    data.set("grade", ladder.grade).set("light_star", ladder.stars).set("shade_star", missingStars);
}

void requireOpen(const Turn& turn) {
    requireLevel(turn, turn.tables.common("open_pvp_lv"), "The ladder");
}

// Adds the city tokens that the player collected during the duel. Without a capital, there are none.
int takeTokens(Turn& turn) {
    const auto capital = turn.player.cities.find(turn.player.capital_city);
    if (capital == turn.player.cities.end()) return 0;
    const int tokens =
        std::clamp(turn.integer("get_city_jeton"), 0, rules(turn.tables)["max_city_jeton"].integer());
    capital->second.jeton += tokens;
    return tokens;
}

void finishDuel(Turn& turn, const Battle& battle, bool isWon) {
    addResult(turn.tables, turn.player.ladder, isWon);
    openSlotForGrade(turn);
    const int experience = experienceFor(rules(turn.tables)["exp"], isWon);
    giveExperience(turn, experience);
    describe(turn, turn.data);
    turn.data.set("exp", experience);
    countBattle(turn, battle, isWon);
    countDeed(turn, "duel_ended");
    if (!isWon) return;
    countDeed(turn, "duel_won");
    if (const Json chest = winChest(turn); chest.isObject()) turn.data.set("get_timingbox", chest);
}

}  // namespace

void addResult(const Tables& tables, Ladder& ladder, bool isWon) {
    ++ladder.duels;
    const bool hasRoomForStar = ladder.grade == bestGrade || ladder.stars < starsOf(tables, ladder.grade);
    if (isWon && hasRoomForStar) {
        ++ladder.stars;
    } else if (isWon) {
        --ladder.grade;
        ladder.stars = 1;
    } else if (ladder.stars > 0) {
        --ladder.stars;
    } else if (!isSafe(tables, ladder.grade)) {
        ++ladder.grade;
        ladder.stars = starsOf(tables, ladder.grade) - 1;
    }
    countPoints(tables, ladder);
}

void endLadderSeason(Turn& turn) {
    Ladder& ladder = turn.player.ladder;
    const Json& rule = rules(turn.tables);
    const int lowest = lowestGrade(turn.tables);
    if (ladder.duels > 0) {
        const int diamonds = rule["season_diamond"].integer() * (lowest + 1 - ladder.grade);
        sendMail(turn, "ladder", {{"%d", std::to_string(ladder.grade)}},
                 Json::object({{"diamond", diamonds}}));
    }
    ladder.grade = std::min(lowest, ladder.grade + rule["season_grades_back"].integer());
    ladder.duels = 0;
    limitStars(turn.tables, ladder);
}

void adaptToStars(const Tables& tables, Store& store) {
    const auto stars = static_cast<std::int64_t>(std::hash<std::string>()(rules(tables)["stars"].write()));
    if (store.value("ladder_stars") == stars) return;
    Store::Transaction transaction(store);
    for (const std::string& uid : store.climbers(lowestGrade(tables))) {
        auto player = store.player(uid);
        if (!player) continue;
        limitStars(tables, player->ladder);
        store.save(*player);
    }
    store.setValue("ladder_stars", stars);
    transaction.commit();
}

void showLadder(Turn& turn) {
    requireOpen(turn);
    loseOpenBattle(turn);
    describe(turn, turn.data);
}

void showLadderTops(Turn& turn) {
    const int points = turn.player.ladder.points;
    int place = turn.player.ladder.isRanked() ? turn.store.ladderRank(points) : 0;
    Json tops = Json::list();
    for (const Store::Rank& rank : turn.store.ladderTops(maxTops)) {
        // Players with equal points share a rank, but the list shows them one below the other.
        if (place > 0 && rank.name == turn.player.name) place = static_cast<int>(tops.size()) + 1;
        tops.add(Json::object(
            {{"lv", rank.lv}, {"star", rank.stars}, {"grade", rank.grade}, {"name", rank.name}}));
    }
    turn.data.set("tops", tops)
        .set("self_star", turn.player.ladder.stars)
        .set("star_gap", turn.store.ladderPointsAbove(points).value_or(points) - points)
        .set("self_rank", place);
}

void startBotDuel(Turn& turn) {
    requireOpen(turn);
    Battle battle;
    battle.type = "ladder";
    battle.stamina = turn.tables.common("pvp_stamina");
    battle.team = currentTeam(turn.player).cards;
    beginBattle(turn, std::move(battle));
    const int gradesClimbed = lowestGrade(turn.tables) - turn.player.ladder.grade;
    const int elements = rules(turn.tables)["bot"]["nature_for_grade"].integer() * gradesClimbed;
    Json bot = makeBot(turn, teamLevel(turn.player), elements);
    bot.set("name", botName(turn))
        .set("capital", "")
        .set("lv", turn.player.lv)
        .set("picture", turn.dice.below(2));
    turn.data.set("enemy", std::move(bot));
}

void loseBotDuel(Turn& turn, const Battle&) {
    addResult(turn.tables, turn.player.ladder, false);
}

bool hasDuelStamina(const Player& player, const Tables& tables, Seconds now) {
    Player rested = player;
    recoverStamina(rested, tables, now);
    return rested.stamina >= tables.common("pvp_stamina");
}

void beginLadderDuel(Turn& turn) {
    loseOpenBattle(turn);
    returnStamina(turn);
    turn.player.battle = {};  // a battle on another device can no longer be won
    turn.player.ladder.result = {};
    spendStamina(turn, std::min(turn.player.stamina, turn.tables.common("pvp_stamina")));
}

void endLadderDuel(Turn& turn, bool isWon) {
    Battle battle;
    battle.team = currentTeam(turn.player).cards;
    finishDuel(turn, battle, isWon);
    turn.player.ladder.result = Json::object({{"data", turn.data}, {"update", turn.update}});
}

// Handles the client's report of a duel. A duel against a bot is counted now. A duel against a player was
// already counted when it ended, so the reply is the stored result. It stays the same if the client asks
// again.
void endDuel(Turn& turn) {
    turn.isBattleOver = true;
    if (turn.flag("is_bot")) {
        const Battle battle = takeBattle(turn, "ladder");
        finishDuel(turn, battle, isWon(turn, battle));
        turn.data.set("get_city_jeton", takeTokens(turn));
        return;
    }
    Json& result = turn.player.ladder.result;
    if (!result.isObject()) reject("This battle is already over.");
    Json& data = result.member("data");
    if (!data.has("get_city_jeton")) data.set("get_city_jeton", takeTokens(turn));
    turn.data = data;
    turn.update = result["update"];
}
