// The ladder: seasons, the leaderboard, and what happens if the table of stars changes. LadderDuels.cpp
// counts the duels, and Grades.cpp contains the rules for stars and grades. Grade 1 is the best, so a lower
// grade has a larger number.
#include "rules/Ladder.h"

#include <algorithm>

#include "rules/Grades.h"
#include "rules/Mails.h"
#include "rules/OpenBattle.h"

namespace {

constexpr int maxTops = 50;  // the number of players on the leaderboard

const Json& rules(const Tables& tables) {
    return tables.server("ladder");
}

// Returns the player's rank, or 0 if the player has none.
int shownRank(const Turn& turn, const std::vector<Store::Rank>& tops) {
    const Player& player = turn.player;
    if (!player.ladder.isRanked()) return 0;
    // Players on the leaderboard get their position as rank, even if others have equal points.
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

// Called when the server starts. Updates the players if the hash of the table has changed since the last
// update. Another build may calculate a different hash, but an unnecessary update does no harm.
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

void requireOpenLadder(const Turn& turn) {
    requireLevel(turn, turn.tables.common("open_pvp_lv"), "The ladder");
}

void describeLadder(Turn& turn) {
    const Ladder& ladder = turn.player.ladder;
    turn.data.set("grade", ladder.grade)
        .set("light_star", ladder.stars)
        .set("shade_star", missingStars(turn.tables, ladder));
}

void showLadder(Turn& turn) {
    requireOpenLadder(turn);
    loseOpenBattle(turn);  // players must not avoid a defeat by closing the game
    describeLadder(turn);
}

void showLadderTops(Turn& turn) {
    const int points = turn.player.ladder.points;  // one for each star, including those of lower grades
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
