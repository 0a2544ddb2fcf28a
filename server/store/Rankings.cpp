// The queries of the store that compare players: the rankings of the ladder and the city war, and the search
// for opponents. The column `moves` is true for players who get a reward or lose rank at the end of the week.
// Only these players have a rank in the city war.
#include "store/Store.h"

using Statement = Database::Statement;

bool Store::hasOtherPlayerFrom(int level, const Player& player) {
    return Statement(database, "SELECT 1 FROM players WHERE lv >= ? AND uid != ? LIMIT 1")
        .with(level)
        .with(player.uid)
        .step();
}

// --- The ladder

std::vector<Store::Rank> Store::ladderTops(int count) {
    Statement row(database,
                  "SELECT name, lv, grade, stars, points FROM players WHERE points >= 0 AND name != '' "
                  "ORDER BY points DESC, grade, number LIMIT ?");
    std::vector<Rank> ranks;
    for (row.with(count); row.step();) {
        ranks.push_back({.name = row.text(0),
                         .lv = row.integer(1),
                         .grade = row.integer(2),
                         .stars = row.integer(3),
                         .points = row.integer(4)});
    }
    return ranks;
}

int Store::ladderRank(int points) {
    Statement row(database, "SELECT COUNT(*) FROM players WHERE points > ?");
    row.with(points).step();
    return row.integer(0) + 1;
}

std::optional<int> Store::ladderPointsAbove(int points) {
    Statement row(database, "SELECT points FROM players WHERE points > ? ORDER BY points LIMIT 1");
    if (!row.with(points).step()) return std::nullopt;
    return row.integer(0);
}

// Grade 1 is the best, so a higher grade has a smaller number.
std::vector<std::string> Store::climbers(int lowestGrade) {
    Statement row(database, "SELECT uid FROM players WHERE grade < ? OR stars > 0");
    std::vector<std::string> uids;
    for (row.with(lowestGrade); row.step();) uids.push_back(row.text(0));
    return uids;
}

// --- The city war

int Store::warRank(int cup) {
    Statement row(database, "SELECT COUNT(*) FROM players WHERE moves AND cup > ?");
    row.with(cup).step();
    return row.integer(0) + 1;
}

// Players with the same number of cups share a rank, which is one more than the number of better players.
std::vector<std::pair<std::string, int>> Store::warRanks() {
    Statement row(database,
                  "SELECT uid, rank() OVER (ORDER BY cup DESC) FROM players WHERE moves ORDER BY number");
    std::vector<std::pair<std::string, int>> ranks;
    while (row.step()) ranks.emplace_back(row.text(0), row.integer(1));
    return ranks;
}

// Returns more players than needed, because the caller skips those whom the player has already attacked
// today.
std::vector<Store::WarOpponent> Store::warOpponents(const Player& player, Seconds now) {
    Statement row(database,
                  "SELECT uid, lv FROM players WHERE uid != ? AND defends AND shield <= ? "
                  "ORDER BY abs(cup - ?), abs(lv - ?) LIMIT 50");
    std::vector<WarOpponent> opponents;
    for (row.with(player.uid).with(now).with(player.war.cup).with(player.lv); row.step();)
        opponents.push_back({row.text(0), row.integer(1)});
    return opponents;
}
