// Starts a new day for the player, which resets daily limits and brings new tasks and rewards. Also gives
// players the daily gift of their capital.
#include "rules/Activities.h"

#include <algorithm>

#include "rules/Calendars.h"
#include "rules/PackRewards.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/View.h"

namespace {

// Corrects the player's day if the clock was ahead by several days. One day is tolerated, because the player
// must not get the daily rewards twice when the clock goes back past midnight.
void forgetWrongDay(Player& player, Seconds now) {
    const int tomorrow = dayOf(nextMidnight(now));
    if (player.today <= tomorrow) return;
    player.today = dayOf(now);
    // If the stored date of the capital's last gift is in the future, the gift counts as claimed today, so
    // that the player cannot claim a second one.
    player.cityAwardOn = std::min(player.cityAwardOn, player.today);
}

// Starts a new day for the player if midnight has passed. Returns true if there is a new day.
bool updateDay(Turn& turn) {
    Player& player = turn.player;
    forgetWrongDay(player, turn.now);
    const int today = dayOf(turn.now);
    if (player.today >= today) return false;
    player.today = today;
    player.buy_stamina_cnt = 0;
    player.boughtToday.clear();
    player.war.attackedToday.clear();
    continueCalendars(turn);
    drawDailyTasks(turn);
    return true;
}

}  // namespace

bool updateDailyData(Turn& turn) {
    const bool isNewPeriod = updatePackPeriod(turn);
    const bool isNewDay = updateDay(turn);
    return isNewPeriod || isNewDay;
}

bool hasUnclaimedReward(const Player& player, const Tables& tables) {
    return hasPackReward(player, tables) || hasCalendarReward(player, tables);
}

Json activities(const Player& player, const Tables& tables, Seconds now) {
    Json all =
        Json::object({{"timingboxes", timingBoxes(player, now)}, {"sign", signInCalendar(player, now)}});
    if (const Json gifts = launchGiftCalendar(player, tables); gifts.isObject()) all.set("launchgift", gifts);
    return all.set("gachaward", packRewards(player, tables)).set("frist_charge_award", player.isFirstCharge);
}

bool hasCityAward(const Player& player) {
    return !player.capital_city.empty() && player.cityAwardOn != player.today;
}

void getCityAward(Turn& turn) {
    require(hasCityAward(turn.player), "Your capital has nothing for you today.");
    const Json& rule = turn.tables.server("capital_award");
    City& capital = turn.player.cities[turn.player.capital_city];
    const int factor = capital.reputation_lv + 1;  // the gift grows with the player's rank in the city
    const int coins = rule["coin"].integer() * factor, tokens = rule["city_jeton"].integer() * factor;
    give(turn, Json::object({{"coin", coins}}));
    capital.jeton += tokens;
    turn.player.cityAwardOn = turn.player.today;
    countDeed(turn, "chest_opened");  // the client shows the gift as a chest
    const Json award = Json::object({{"coin", coins}, {"city_jeton", tokens}});
    const Json page = Json::object(
        {{"type", "city"}, {"title", rule["title"]}, {"content1", rule["content"]}, {"award", award}});
    turn.data.set("login_awards", Json::list({page}));
}
