#include "rules/Teams.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <ranges>

#include "store/Record.h"

namespace {

const Json& botRules(const Turn& turn) {
    return turn.tables.server("ladder")["bot"];
}

int averageOf(const std::vector<int>& levels) {
    const int sum = std::accumulate(levels.begin(), levels.end(), 0);
    return levels.empty() ? 1 : sum / static_cast<int>(levels.size());
}

// False for cards whose skills the computer plays badly.
bool canBotPlay(const Turn& turn, const std::string& card) {
    const auto& skipped = turn.tables.server("bot_skip").items();
    return std::ranges::count(skipped, Json(card)) == 0;
}

// Returns a saved team. Refuses if the player has not reached its level.
Team& unlockedTeam(Turn& turn, int index) {
    const Json& levels = turn.tables.commonList("get_team_lv");
    require(index >= 0 && index < static_cast<int>(turn.player.teams.size()), "There is no such team.");
    requireLevel(turn, levels[index].integer(), "This team");
    return turn.player.teams[static_cast<std::size_t>(index)];
}

}  // namespace

Team currentTeam(const Player& player) {
    const auto index = static_cast<std::size_t>(player.cur_team_index);
    return index < player.teams.size() ? player.teams[index] : Team();
}

std::optional<std::size_t> firstUsableTeam(const Player& player) {
    for (std::size_t i = 0; i < player.teams.size(); ++i) {
        if (player.teams[i].cards != Slots{}) return i;
    }
    return std::nullopt;
}

Slots requestedTeam(const Turn& turn) {
    Slots cards;
    record::read(turn.request["new_team"], cards);
    return cards;
}

std::string flagFrom(const Turn& turn, const std::string& flag) {
    if (flag.empty() || flag == "0") return "0";
    require(turn.player.isConquered(flag), "Conquer this city first. Then it lends you its flag.");
    return flag;
}

void requireOwned(const Turn& turn, const Slots& cards) {
    require(cards != Slots{}, "A team needs a card.");
    for (const std::string& id : cards) {
        if (id.empty()) continue;
        const auto card = turn.player.cards.find(id);
        require(card != turn.player.cards.end() && card->second.num >= std::ranges::count(cards, id),
                "You do not own these cards.");
    }
}

int mostCopiesInOneTeam(const Player& player, const std::string& card) {
    auto most = std::ranges::count(player.war.watch.cards, card);
    for (const Team& team : player.teams) most = std::max(most, std::ranges::count(team.cards, card));
    return static_cast<int>(most);
}

void removeLostCopies(Turn& turn, const std::string& card) {
    Player& player = turn.player;
    const bool hadTeam = currentTeam(player).cards != Slots{};
    const auto removeFrom = [&, owned = player.cards[card].num](Slots& cards) {
        auto missingCopies = std::ranges::count(cards, card) - owned;
        for (std::string& slot : std::views::reverse(cards)) {
            if (slot != card || missingCopies <= 0) continue;
            slot.clear();
            --missingCopies;
        }
    };
    Slots& defenders = player.war.watch.cards;
    const Slots oldDefenders = defenders;
    removeFrom(defenders);
    // The server finds changes to all other teams by itself, but it does not compare the defenders.
    if (defenders != oldDefenders) turn.update.set("watch_team", record::write(defenders));
    for (Team& team : player.teams) removeFrom(team.cards);
    require(!hadTeam || currentTeam(player).cards != Slots{}, "Your team would be empty.");
}

void saveTeam(Turn& turn, int index, const Slots& cards, const std::string& flag) {
    Team& team = unlockedTeam(turn, index);
    requireOwned(turn, cards);
    team = {cards, flagFrom(turn, flag)};
    turn.player.cur_team_index = index;
}

Json describeTeam(const Player& player, const Team& team) {
    Json levels = Json::list(), favours = Json::list();
    for (const std::string& id : team.cards) {
        const auto card = player.cards.find(id);
        const bool isOwned = card != player.cards.end();
        levels.add(isOwned ? card->second.lv : 1);
        if (!id.empty())
            favours.add(isOwned ? card->second.favor : 0);  // the client expects no empty slots here
    }
    Json enemy =
        Json::object({{"team", record::write(team.cards)}, {"card_lv", levels}, {"card_favor", favours}});
    addElements(enemy, player.nature);
    const auto flag = player.cities.find(team.flag);
    const auto capital = player.cities.find(player.capital_city);
    const bool hasFlag = team.flag != "0" || player.isConquered("0");  // see `flagFrom`
    return enemy.set("team_index_lv", hasFlag && flag != player.cities.end() ? flag->second.reputation_lv : 0)
        .set("team_index", hasFlag ? team.flag : "")
        .set("city_lv", capital == player.cities.end() ? 0 : capital->second.lv);
}

void addElements(Json& description, const std::array<int, 6>& points) {
    for (std::size_t i = 0; i < points.size(); ++i) {
        description.set("nature_" + std::to_string(i), points[i]);
    }
}

int teamLevel(const Player& player) {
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
    if (levels.size() > Slots().size()) levels.resize(Slots().size());
    return averageOf(levels);
}

Json makeBot(Turn& turn, int level, int elementPoints) {
    const Json& quality = botRules(turn)["quality"];
    std::vector<std::string> cards = turn.tables.cards([&](const CardInfo& card) {
        return card.quality >= quality[0].integer() && card.quality <= quality[1].integer() &&
               canBotPlay(turn, card.id);
    });
    const Json& favour = botRules(turn)["favor"];
    Json team = Json::list(), levels = Json::list(), favours = Json::list();
    while (team.size() < Slots().size() && !cards.empty()) {
        const std::string card = turn.dice.pick(cards);
        std::erase(cards, card);
        team.add(card);
        levels.add(level);
        favours.add(turn.dice.between(favour[0].integer(), favour[1].integer()));
    }
    Json bot = Json::object({{"team", team}, {"card_lv", levels}, {"card_favor", favours}});
    std::array<int, 6> points{};
    points.fill(elementPoints);
    addElements(bot, points);
    return bot.set("team_index_lv", 0).set("team_index", "0").set("city_lv", 0);
}

std::string botName(Turn& turn) {
    return turn.dice.pick(turn.tables.server("names").texts());
}

void setTeam(Turn& turn) {
    const int index = turn.integer("team_index");
    const Slots cards = requestedTeam(turn);
    const std::string& flag = turn.text("buff_city");
    Team& team = unlockedTeam(turn, index);
    if (cards != Slots{}) {
        saveTeam(turn, index, cards, flag);
    } else {
        // The player has left this team empty. It may stay so, but the current team needs cards.
        team = {cards, flagFrom(turn, flag)};
        const auto usable = firstUsableTeam(turn.player);
        require(usable.has_value(), "A team needs a card.");
        if (currentTeam(turn.player).cards == Slots{}) turn.player.cur_team_index = static_cast<int>(*usable);
    }
    // The client sends this request when the player leaves the team or chooses a flag, and updates its screen
    // from the reply. The reply therefore always contains the team on the screen, even if nothing has changed
    // or if this team is now empty and the player will fight with another one.
    turn.update.set(
        "teams", Json::object({{std::to_string(index), Json::list({record::write(team.cards), team.flag})}}));
    turn.update.set("cur_team_index", index);
}
