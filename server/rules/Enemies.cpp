// The enemy teams that a client fights against, in the client's format: those of other players, and bots.
#include "rules/Enemies.h"

#include <algorithm>
#include <functional>
#include <numeric>

#include "rules/Teams.h"
#include "store/Record.h"

namespace {

constexpr std::size_t slotCount = std::tuple_size_v<Slots>;

// Describes the cards of a team and the points of the six elements.
Json describeCards(const Json& team, const Json& levels, const Json& favours,
                   const std::array<int, 6>& elements) {
    Json description = Json::object({{"team", team}, {"card_lv", levels}, {"card_favor", favours}});
    addElements(description, elements);
    return description;
}

// A flag improves with the player's rank in its city.
int rankOfFlag(const Player& player, const Team& team) {
    const auto city = player.cities.find(team.flag);
    return hasFlag(player, team) && city != player.cities.end() ? city->second.reputation_lv : 0;
}

int levelOfCapital(const Player& player) {
    const auto capital = player.cities.find(player.capital_city);
    return capital == player.cities.end() ? 0 : capital->second.lv;
}

const Json& botRules(const Turn& turn) {
    return turn.tables.server("ladder")["bot"];
}

// A range in the tables, such as [0, 3]. Both ends are inclusive.
struct Range {
    int least, most;

    explicit Range(const Json& pair) : least(pair[0].integer()), most(pair[1].integer()) {}
};

// Returns the cards that a bot may have. Skips cards whose skills the computer plays badly.
std::vector<std::string> cardsForBots(const Turn& turn) {
    const Range quality(botRules(turn)["quality"]);
    const auto& badlyPlayed = turn.tables.server("bot_skip").items();
    return turn.tables.cards([&](const CardInfo& card) {
        return card.quality >= quality.least && card.quality <= quality.most &&
               std::ranges::count(badlyPlayed, Json(card.id)) == 0;
    });
}

int averageOf(const std::vector<int>& levels) {
    const int sum = std::accumulate(levels.begin(), levels.end(), 0);
    return levels.empty() ? 1 : sum / static_cast<int>(levels.size());
}

}  // namespace

Json describeTeam(const Player& player, const Team& team) {
    // The client expects a level for each slot, but a favour only for slots with a card.
    Json levels = Json::list(), favours = Json::list();
    for (const std::string& id : team.cards) {
        const auto card = player.cards.find(id);
        const bool isOwned = card != player.cards.end();
        levels.add(isOwned ? card->second.lv : 1);
        if (!id.empty()) favours.add(isOwned ? card->second.favor : 0);
    }
    return describeCards(record::write(team.cards), levels, favours, player.nature)
        .set("team_index_lv", rankOfFlag(player, team))
        .set("team_index", hasFlag(player, team) ? team.flag : "")
        .set("city_lv", levelOfCapital(player));
}

void addElements(Json& description, const std::array<int, 6>& points) {
    for (std::size_t i = 0; i < points.size(); ++i) {
        description.set("nature_" + std::to_string(i), points[i]);
    }
}

Json makeBot(Turn& turn, int level, int elementPoints) {
    std::vector<std::string> cards = cardsForBots(turn);
    const Range favour(botRules(turn)["favor"]);
    Json team = Json::list(), levels = Json::list(), favours = Json::list();
    while (team.size() < slotCount && !cards.empty()) {
        const std::string card = turn.dice.pick(cards);
        std::erase(cards, card);
        team.add(card);
        levels.add(level);
        favours.add(turn.dice.between(favour.least, favour.most));
    }
    std::array<int, 6> elements{};
    elements.fill(elementPoints);
    return describeCards(team, levels, favours, elements)
        .set("team_index_lv", 0)
        .set("team_index", "0")
        .set("city_lv", 0);
}

std::string botName(Turn& turn) {
    return turn.dice.pick(turn.tables.server("names").texts());
}

int levelOfCurrentTeam(const Player& player) {
    std::vector<int> levels;
    for (const std::string& id : currentTeam(player).cards) {
        if (const auto card = player.cards.find(id); card != player.cards.end())
            levels.push_back(card->second.lv);
    }
    return averageOf(levels);
}

int levelOfBestTeam(const Player& player) {
    std::vector<int> levels;
    for (const auto& [id, card] : player.cards) {
        if (card.num > 0) levels.push_back(card.lv);
    }
    std::ranges::sort(levels, std::greater());
    if (levels.size() > slotCount) levels.resize(slotCount);
    return averageOf(levels);
}
