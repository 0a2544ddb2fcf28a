// Chooses opponents for the city war, and calculates what a victory brings and a defeat costs. The more cups
// an opponent has, the more cups a victory brings and the fewer a defeat costs.
#include "rules/WarOpponents.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

#include "rules/Enemies.h"
#include "rules/Purse.h"
#include "rules/Teams.h"

namespace {

// The opponent is drawn from this many players, whose numbers of cups are closest to the player's own.
constexpr std::size_t maxCandidates = 10;

const Json& rules(const Tables& tables) {
    return tables.server("war");
}

// Returns the middle of the range [least, most], plus one cup for every ten cups of `lead`. The result stays
// within the range.
int cupsBetween(const Json& range, int lead) {
    const int least = range[0].integer(), most = range[1].integer();
    return std::clamp((least + most) / 2 + lead / 10, least, most);
}

// Returns the player's cups for the calculation of a reward. After a search, this is the number at the time
// of the search, so that the promised reward does not change.
int ownCups(const Turn& turn, const Json& opponent) {
    return opponent.has("own_cup") ? opponent["own_cup"].integer() : turn.player.war.cup;
}

// Returns the team that a player has chosen for the defence, or the first one with cards.
Team defendersOf(const Player& player) {
    if (player.war.watch.cards != Slots{}) return player.war.watch;
    const auto usable = firstUsableTeam(player);
    return usable ? player.teams[*usable] : Team();
}

Json makeBotOpponent(Turn& turn) {
    constexpr int noElementPoints = 0;
    const int cup = std::max(0, turn.player.war.cup + turn.dice.between(-10, 10));
    return Json::object({{"uid", botUid},
                         {"name", botName(turn)},
                         {"capital_city", "0"},
                         {"lv", turn.player.lv},
                         {"cup", cup},
                         {"enemy", makeBot(turn, levelOfBestTeam(turn.player), noElementPoints)}});
}

// False for the opponent of the previous search, and for players whom this player has already attacked today.
bool mayBeFound(const Player& player, const std::string& uid) {
    return uid != player.war.opponent["uid"].text() && std::ranges::count(player.war.attackedToday, uid) == 0;
}

// Returns a random player with a similar number of cups, or nothing if there is none. Players with a similar
// level are more likely to be chosen.
std::optional<Player> drawPlayer(Turn& turn) {
    const Player& player = turn.player;
    // Players whose number of cups is closest to this player's come first.
    auto candidates = turn.store.warOpponents(player, turn.now);
    std::erase_if(candidates, [&](const auto& other) { return !mayBeFound(player, other.uid); });
    if (candidates.empty()) return std::nullopt;
    if (candidates.size() > maxCandidates) candidates.resize(maxCandidates);
    std::ranges::stable_sort(candidates, {},
                             [&](const auto& other) { return std::abs(other.lv - player.lv); });
    // The player with the closest level now comes first and has the best chance. For three candidates, the
    // odds are 3, 2 and 1.
    std::vector<int> odds(candidates.size());
    std::iota(odds.rbegin(), odds.rend(), 1);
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
    return opponent["uid"] == botUid;  // null if there is no opponent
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
    // The opponent had no shield during the search. A new shield lasts for hours, but the offer to attack
    // only for minutes. A shield that outlasts the offer therefore means a defeat since the search.
    return other && other->war.shield > opponent["expire_time"].int64();
}

int searchPrice(const Turn& turn) {
    const Json& last = turn.player.war.opponent;
    const bool hasFoundNobody = isBot(last) || wasDefeatedSinceSearch(turn, last);
    if (hasFoundNobody) return 0;
    return amountForLevel(rules(turn.tables)["search_coin"], turn.player.lv);
}

int cupsToWin(const Turn& turn, const Json& opponent) {
    const int opponentsLead = opponent["cup"].integer() - ownCups(turn, opponent);
    return cupsBetween(rules(turn.tables)["won"], opponentsLead);
}

int cupsToLose(const Turn& turn, const Json& opponent) {
    const int ownLead = ownCups(turn, opponent) - opponent["cup"].integer();
    return cupsBetween(rules(turn.tables)["lost"], ownLead);
}

int tokensFor(const Tables& tables, int level) {
    return amountForLevel(rules(tables)["jeton"], level);
}

void describeReputation(const Turn& turn, Json& award) {
    const std::string& capital = turn.player.capital_city;
    if (!capital.empty()) award.set(capital + "_city_reputation", rules(turn.tables)["reputation"]);
}

Json describeOpponent(const Turn& turn, const Json& opponent) {
    Json won = Json::object(
        {{"cup", cupsToWin(turn, opponent)}, {"invade_jeton", tokensFor(turn.tables, turn.player.lv)}});
    describeReputation(turn, won);
    return Json::object({{"name", opponent["name"]},
                         {"capital_city", opponent["capital_city"]},
                         {"lv", opponent["lv"]},
                         {"expire_time", opponent["expire_time"]},
                         {"win_award", won},
                         {"lose_award", Json::object({{"cup", cupsToLose(turn, opponent)}})}});
}
