// The player's own teams. Some functions change the player before they check the request. If they refuse it,
// all changes are discarded.
#include "rules/Teams.h"

#include <algorithm>
#include <ranges>

#include "store/Record.h"

namespace {

// Flags are named after cities. Until the player has conquered the first city, its flag "0" means that the
// team has no flag.
constexpr const char* firstCity = "0";

// Returns a saved team. Refuses if the player has not reached the level that unlocks this team.
Team& unlockedTeam(Turn& turn, int index) {
    const Json& levels = turn.tables.commonList("get_team_lv");
    require(index >= 0 && index < static_cast<int>(turn.player.teams.size()), "There is no such team.");
    requireLevel(turn, levels[index].integer(), "This team");
    return turn.player.teams[static_cast<std::size_t>(index)];
}

bool isEmpty(const Team& team) {
    return team.cards == Slots{};
}

// Removes copies of a card from a team until at most `owned` are left, starting with the last slot.
void limitCopies(Slots& cards, const std::string& card, int owned) {
    auto missingCopies = std::ranges::count(cards, card) - owned;
    for (std::string& slot : std::views::reverse(cards)) {
        if (slot != card || missingCopies <= 0) continue;
        slot.clear();
        --missingCopies;
    }
}

}  // namespace

Team currentTeam(const Player& player) {
    const auto index = static_cast<std::size_t>(player.cur_team_index);
    return index < player.teams.size() ? player.teams[index] : Team();
}

std::optional<std::size_t> firstUsableTeam(const Player& player) {
    for (std::size_t i = 0; i < player.teams.size(); ++i) {
        if (!isEmpty(player.teams[i])) return i;
    }
    return std::nullopt;
}

// --- Flags

bool hasFlag(const Player& player, const Team& team) {
    return team.flag != firstCity || player.isConquered(firstCity);
}

std::string flagFrom(const Turn& turn, const std::string& flag) {
    if (flag.empty() || flag == firstCity) return firstCity;
    require(turn.player.isConquered(flag), "Conquer this city first. Then it lends you its flag.");
    return flag;
}

// --- Cards

Slots requestedTeam(const Turn& turn) {
    Slots cards;
    record::read(turn.request["new_team"], cards);
    return cards;
}

void requireUsableTeam(const Turn& turn, const Slots& cards) {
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

void removeLostCopiesFromTeams(Turn& turn, const std::string& id) {
    Player& player = turn.player;
    const auto card = player.cards.find(id);
    const int owned = card == player.cards.end() ? 0 : card->second.num;

    Slots& defenders = player.war.watch.cards;
    const Slots oldDefenders = defenders;
    limitCopies(defenders, id, owned);  // if none are left, another team defends the capital
    // Changes to the saved teams are sent automatically, but changes to the defenders are not.
    if (defenders != oldDefenders) turn.update.set("watch_team", record::write(defenders));

    const bool hadCurrentTeam = !isEmpty(currentTeam(player));
    for (Team& team : player.teams) limitCopies(team.cards, id, owned);
    const bool hasLostCurrentTeam = hadCurrentTeam && isEmpty(currentTeam(player));
    require(!hasLostCurrentTeam, "Your team would be empty.");
}

// --- Saving a team

namespace {

// Saves a team without cards. If it was the current team, the first team with cards becomes the current one.
void saveEmptyTeam(Turn& turn, int index, const std::string& flag) {
    unlockedTeam(turn, index) = {Slots{}, flagFrom(turn, flag)};
    const auto usable = firstUsableTeam(turn.player);
    require(usable.has_value(), "A team needs a card.");
    if (isEmpty(currentTeam(turn.player))) turn.player.cur_team_index = static_cast<int>(*usable);
}

}  // namespace

void saveTeam(Turn& turn, int index, const Slots& cards, const std::string& flag) {
    Team& team = unlockedTeam(turn, index);
    requireUsableTeam(turn, cards);
    team = {cards, flagFrom(turn, flag)};
    turn.player.cur_team_index = index;
}

// The client sends this request when the player leaves the team screen or chooses a flag.
void setTeam(Turn& turn) {
    const int index = turn.integer("team_index");
    const Slots cards = requestedTeam(turn);
    const std::string& flag = turn.text("buff_city");
    if (cards == Slots{}) {
        saveEmptyTeam(turn, index, flag);
    } else {
        saveTeam(turn, index, cards, flag);
    }
    // The reply always names this team as the current one, because the client updates the team on its screen
    // from the reply. This is necessary even if `saveEmptyTeam` has made another team the current one.
    const Team& saved = turn.player.teams[static_cast<std::size_t>(index)];
    turn.update.set(
        "teams",
        Json::object({{std::to_string(index), Json::list({record::write(saved.cards), saved.flag})}}));
    turn.update.set("cur_team_index", index);
}
