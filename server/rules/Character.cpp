/*
 * Creates the starting state of a player and handles the requests that spend points, diamonds or
 * gold on elements, stamina, cities and the capital. Each request checks its conditions first,
 * then takes the price, and only then changes the rest of the player. New players and later
 * purchases of cities share one helper for starting a conquest, so the map grows in the same way
 * for both.
 */
#include "rules/Character.h"

#include <algorithm>
#include <numeric>

#include "rules/Chests.h"
#include "rules/Purse.h"
#include "store/Record.h"

namespace {

constexpr int elementMaximum = 100;

// Starts the conquest of a city. This also shows the next city on the map.
void beginConquest(Player& player, const Tables& tables, const std::string& id) {
    City& city = player.cities[id];
    city.status = City::conquering;
    city.cur_conquer = 1;
    const std::string next = std::to_string(std::stoi(id) + 1);  // cities are numbered from 0
    // Conquest of city "4" adds "5" if the table has such a row. A city that the player already
    // has keeps its state, because `try_emplace` does not overwrite it.
    if (tables["city_config"].has(next)) player.cities.try_emplace(next);
}

}  // namespace

Player newPlayer(const Tables& tables, Seconds now) {
    const Json& start = tables.server("new_player");
    Player player;
    player.coin = start["coin"].integer();
    player.diamond = start["diamond"].integer();
    player.heroSoul = start["heroSoul"].integer();
    player.stamina = maximumStamina(tables, player.lv);
    player.next_recover_stamina_time = now;
    player.war.cup = tables.server("war")["cup"].integer();
    player.ladder.grade = tables.server("ladder")["grades"].integer();
    for (const std::string& card : start["cards"].texts()) player.cards[card].num = 1;
    // Each entry is a pair: the cards of the team, then its flag.
    for (const Json& team : start["teams"].items()) {
        Team& added = player.teams.emplace_back();
        record::read(team[0], added.cards);
        added.flag = team[1].text();
    }
    player.chests = newChests(tables, now);
    beginConquest(player, tables, "0");
    return player;
}

void allotNature(Turn& turn) {
    const std::string& type = turn.text("nature_type");
    // Exactly one digit from 0 to 5 is accepted, so subtracting '0' below gives a valid index into
    // the six elements.
    if (type.size() != 1 || type[0] < '0' || type[0] > '5')
        throw ImpossibleRequest("There is no such element.");
    int& element = turn.player.nature[static_cast<std::size_t>(type[0] - '0')];
    require(element < elementMaximum, "This element is complete.");
    pay(turn.player.nature_remain, 1, "element points");
    ++element;
}

void reallotNature(Turn& turn) {
    std::array<int, 6> wanted{};
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        const Json& points = turn.request["natures"][std::to_string(i)];
        if (!points.isInt()) throw ImpossibleRequest("This request has no valid \"natures\".");
        wanted[i] = points.integer();
        require(wanted[i] >= 0 && wanted[i] <= elementMaximum, "An element cannot have this many points.");
    }
    Player& player = turn.player;
    // Spent and unspent points together. With 30 points in the elements and 5 left over, 35 can be
    // distributed; a request that uses 28 leaves 7.
    const int all = std::accumulate(player.nature.begin(), player.nature.end(), player.nature_remain);
    const int used = std::accumulate(wanted.begin(), wanted.end(), 0);
    require(used <= all, "You do not have that many points.");
    takeItem(turn, "elementrefresh_item");
    player.nature = wanted;
    player.nature_remain = all - used;
}

void buyStamina(Turn& turn) {
    const Json& prices = turn.tables.commonList("buy_stamina_cost_diamond");
    int& bought = turn.player.buy_stamina_cnt;
    // The length of the price list is also the limit on purchases. With three prices, counts 0 to
    // 2 select a price and count 3 is refused, which keeps the index below in range.
    require(bought < static_cast<int>(prices.size()), "No more stamina for sale today. More tomorrow!");
    payDiamonds(turn, prices[bought].integer());
    ++bought;
    giveStamina(turn, turn.tables.common("buy_stamina_return_stamina"));
}

void openCity(Turn& turn) {
    const std::string& id = turn.text("city_id");
    const auto city = turn.player.cities.find(id);
    require(city != turn.player.cities.end() && city->second.status == City::closed,
            "This city cannot be opened.");
    requireLevel(turn, turn.tables["city_config"][id]["need_ulv"].integer(), "This city");
    // Counted before the conquest begins, so the new city is not included: with two open cities,
    // the price is the entry at index 2.
    const auto openCities = std::ranges::count_if(
        turn.player.cities, [](const auto& other) { return other.second.status != City::closed; });
    const Json& prices = turn.tables.commonList("open_city_cost_coin");  // by the number of open cities
    payGold(turn, prices[static_cast<std::size_t>(openCities)].integer());
    beginConquest(turn.player, turn.tables, id);
}

// Choosing the current capital again costs nothing.
void setCapital(Turn& turn) {
    const std::string& id = turn.text("city_id");
    std::string& capital = turn.player.capital_city;
    require(turn.player.isConquered(id), "Conquer this city first.");
    // The first choice is free.
    if (!capital.empty() && capital != id) payDiamonds(turn, turn.tables.server("capital_price").integer());
    capital = id;
}
