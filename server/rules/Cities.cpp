// The cities on the map. The player pays to open a city, conquers it stage by stage (see Battles.cpp), and
// can then make it the capital.
#include "rules/Cities.h"

#include <algorithm>

#include "rules/Purse.h"

void beginConquest(Player& player, const Tables& tables, const std::string& id) {
    City& city = player.cities[id];
    city.status = City::conquering;
    city.cur_conquer = 1;                                        // the first stage
    const std::string next = std::to_string(std::stoi(id) + 1);  // cities are numbered from 0
    // The client shows a city on the map if the player has an entry for it.
    if (tables["city_config"].has(next)) player.cities.try_emplace(next);
}

void openCity(Turn& turn) {
    const std::string& id = turn.text("city_id");
    const auto city = turn.player.cities.find(id);
    require(city != turn.player.cities.end() && city->second.status == City::closed,
            "This city cannot be opened.");
    requireLevel(turn, turn.tables["city_config"][id]["need_ulv"].integer(), "This city");
    const auto openCities = std::ranges::count_if(
        turn.player.cities, [](const auto& other) { return other.second.status != City::closed; });
    // The price rises with the number of open cities. The table has a price for each possible number.
    const Json& prices = turn.tables.commonList("open_city_cost_coin");
    payGold(turn, prices[static_cast<std::size_t>(openCities)].integer());
    beginConquest(turn.player, turn.tables, id);
}

void setCapital(Turn& turn) {
    const std::string& id = turn.text("city_id");
    std::string& capital = turn.player.capital_city;
    require(turn.player.isConquered(id), "Conquer this city first.");
    // The first choice is free.
    if (!capital.empty() && capital != id) payDiamonds(turn, turn.tables.server("capital_price").integer());
    capital = id;
}
