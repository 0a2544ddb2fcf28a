#include "rules/WarOpponents.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

#include "rules/Purse.h"
#include "rules/Teams.h"

namespace {

constexpr std::size_t maxCandidates = 10;  // an opponent is one of the players with the most similar cups

const Json& rules(const Tables& tables) {
    return tables.server("war");
}

// Returns a number of cups from the range [least, most]: the middle if both players have the same number, and
// one more for every ten cups of `lead`.
int cupsBetween(const Json& range, int lead) {
    const int middle = (range[0].integer() + range[1].integer()) / 2;
    return std::clamp(middle + lead / 10, range[0].integer(), range[1].integer());
}

// Returns how many more cups the player has than the opponent. For an opponent from a search, the player's
// cups at that time count, so that the promised reward does not change.
int leadOver(const Turn& turn, const Json& opponent) {
    const int ownCups = opponent.has("own_cup") ? opponent["own_cup"].integer() : turn.player.war.cup;
    return ownCups - opponent["cup"].integer();
}

// Returns the team that a player has chosen for this, or the first one with cards.
Team defendersOf(const Player& player) {
    if (player.war.watch.cards != Slots{}) return player.war.watch;
    const auto usable = firstUsableTeam(player);
    return usable ? player.teams[*usable] : Team();
}

Json makeBotOpponent(Turn& turn) {
    constexpr int noElementPoints = 0;
    const int cup = std::max(0, turn.player.war.cup + turn.dice.between(-10, 10));
    return Json::object({{"uid", ""},
                         {"name", botName(turn)},
                         {"capital_city", "0"},
                         {"lv", turn.player.lv},
                         {"cup", cup},
                         {"enemy", makeBot(turn, levelOfBestTeam(turn.player), noElementPoints)}});
}

// Returns a random player with similar cups, or nothing if there is none. Those with a similar level are more
// likely.
std::optional<Player> drawPlayer(Turn& turn) {
    const Player& player = turn.player;
    auto candidates = turn.store.warOpponents(player, turn.now);  // those with the most similar cups first
    std::erase_if(candidates, [&](const auto& other) {
        return other.uid == player.war.opponent["uid"].text() ||
               std::ranges::count(player.war.attackedToday, other.uid) > 0;
    });
    if (candidates.empty()) return std::nullopt;
    if (candidates.size() > maxCandidates) candidates.resize(maxCandidates);
    std::ranges::stable_sort(candidates, {},
                             [&](const auto& other) { return std::abs(other.lv - player.lv); });
    std::vector<int> odds(candidates.size());
    std::iota(odds.rbegin(), odds.rend(), 1);  // for example 3, 2, 1
    return turn.store.player(candidates[static_cast<std::size_t>(turn.dice.weighted(odds))].uid);
}

}  // namespace

Json opponentFrom(const Player& other) {
    return Json::object({{"uid", other.uid},
                         {"name", other.name},
                         {"capital_city", other.capital_city},
                         {"lv", other.lv},
                         {"cup", other.war.cup},
                         {"enemy", describeTeam(other, defendersOf(other))}});
}

bool isBot(const Json& opponent) {
    return opponent.has("uid") && opponent["uid"].text().empty();  // without a uid, there is no opponent
}

Json findWarOpponent(Turn& turn) {
    const auto other = drawPlayer(turn);
    Json opponent = other ? opponentFrom(*other) : makeBotOpponent(turn);
    // The promised reward is based on the cups that the player has now, even if they change before the
    // attack.
    opponent.set("own_cup", turn.player.war.cup);
    return opponent.set("expire_time",
                        turn.now + rules(turn.tables)["opponent_minutes"].integer() * Seconds{60});
}

bool wasDefeatedSinceSearch(const Turn& turn, const Json& opponent) {
    const auto other = turn.store.player(opponent["uid"].text());
    // When the opponent was found, they had no shield. A shield that lasts longer than the offer to attack
    // can only come from a defeat since then, because it lasts for hours and the offer for minutes.
    return other && other->war.shield > opponent["expire_time"].int64();
}

int searchPrice(const Turn& turn) {
    const Json& last = turn.player.war.opponent;
    if (isBot(last) || wasDefeatedSinceSearch(turn, last)) return 0;
    return amountForLevel(rules(turn.tables)["search_coin"], turn.player.lv);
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
    return amountForLevel(rules(tables)["jeton"], level);
}

void addReputation(const Turn& turn, Json& award) {
    const std::string& capital = turn.player.capital_city;
    if (!capital.empty()) award.set(capital + "_city_reputation", rules(turn.tables)["reputation"]);
}
