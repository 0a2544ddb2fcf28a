#include "rules/WarOpponents.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

#include "rules/Purse.h"
#include "rules/Teams.h"

namespace {

constexpr std::size_t maxCandidates = 10;  // an opponent is one of the ten players with the most similar cups

const Json& rules(const Tables& tables) {
    return tables.server("war");
}

// Returns a number of cups from the range [least, most]: the middle if both players have the same number, and
// one more for every ten cups of `lead`.
int cupsBetween(const Json& range, int lead) {
    const int middle = (range[0].integer() + range[1].integer()) / 2;
    return std::clamp(middle + lead / 10, range[0].integer(), range[1].integer());
}

// Returns how many more cups the player has than the opponent, either now or when the opponent was found.
int leadOver(const Turn& turn, const Json& opponent) {
    const int ownCups = opponent.has("own_cup") ? opponent["own_cup"].integer() : turn.player.war.cup;
    return ownCups - opponent["cup"].integer();
}

Json makeBotOpponent(Turn& turn) {
    const int cup = std::max(0, turn.player.war.cup + turn.dice.between(-10, 10));
    return Json::object({{"uid", ""},
                         {"name", botName(turn)},
                         {"capital_city", "0"},
                         {"lv", turn.player.lv},
                         {"cup", cup},
                         {"enemy", makeBot(turn, bestLevel(turn.player), 0)}});
}

// Returns the uid of a random player with similar cups, or "" if there is none. Those with a similar level
// are more likely.
std::string drawOpponent(Turn& turn) {
    const Player& player = turn.player;
    auto near = turn.store.warOpponents(player, turn.now);
    std::erase_if(near, [&](const auto& other) {
        return other.uid == player.war.opponent["uid"].text() ||
               std::ranges::count(player.war.attackedToday, other.uid) > 0;
    });
    if (near.size() > maxCandidates) near.resize(maxCandidates);
    std::ranges::stable_sort(near, {}, [&](const auto& other) { return std::abs(other.lv - player.lv); });
    if (near.empty()) return "";
    std::vector<int> odds(near.size());
    std::iota(odds.rbegin(), odds.rend(), 1);  // for example 3, 2, 1
    return near[static_cast<std::size_t>(turn.dice.weighted(odds))].uid;
}

}  // namespace

Json opponentFrom(const Player& other) {
    const Team& team = other.war.watch.cards != Slots{} ? other.war.watch : firstTeam(other);
    return Json::object({{"uid", other.uid},
                         {"name", other.name},
                         {"capital_city", other.capital_city},
                         {"lv", other.lv},
                         {"cup", other.war.cup},
                         {"enemy", describeTeam(other, team)}});
}

Json findWarOpponent(Turn& turn) {
    const auto other = turn.store.player(drawOpponent(turn));
    Json opponent = other ? opponentFrom(*other) : makeBotOpponent(turn);
    return opponent.set("expire_time",
                        turn.now + rules(turn.tables)["opponent_minutes"].integer() * Seconds{60});
}

bool isTaken(const Turn& turn, const Json& opponent) {
    const auto other = turn.store.player(opponent["uid"].text());
    return other && other->war.shield > opponent["expire_time"].whole();
}

int searchPrice(const Turn& turn) {
    const Json& last = turn.player.war.opponent;
    const bool isBot = last.has("uid") && last["uid"].text().empty();
    if (isBot || isTaken(turn, last)) return 0;
    return byLevel(rules(turn.tables)["search_coin"], turn.player.lv);
}

int cupsToWin(const Turn& turn, const Json& opponent) {
    return cupsBetween(rules(turn.tables)["won"], -leadOver(turn, opponent));
}

int cupsToLose(const Turn& turn, const Json& opponent) {
    return cupsBetween(rules(turn.tables)["lost"], leadOver(turn, opponent));
}

Json describeOpponent(const Turn& turn, const Json& opponent) {
    Json won = Json::object(
        {{"cup", cupsToWin(turn, opponent)}, {"invade_jeton", tokensFor(turn.tables, turn.player.lv)}});
    addReputation(turn, won);
    return Json::object({{"name", opponent["name"]},
                         {"capital_city", opponent["capital_city"]},
                         {"lv", opponent["lv"]},
                         {"expire_time", opponent["expire_time"]},
                         {"win_award", won},
                         {"lose_award", Json::object({{"cup", cupsToLose(turn, opponent)}})}});
}

int tokensFor(const Tables& tables, int level) {
    return byLevel(rules(tables)["jeton"], level);
}

void addReputation(const Turn& turn, Json& award) {
    const std::string& capital = turn.player.capital_city;
    if (!capital.empty()) award.set(capital + "_city_reputation", rules(turn.tables)["reputation"]);
}
