#include "rules/Activities.h"

#include <algorithm>

#include "rules/Mails.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/View.h"

namespace {

constexpr Seconds oneDay = 24 * 3600;

// Starts the next day of a reward calendar if the reward of the last one was claimed before today.
void continueCalendar(int& day, int& takenOn, int today) {
    if (takenOn == 0 || takenOn == today) return;
    ++day;
    takenOn = 0;
}

int giftDays(const Tables& tables) {
    return static_cast<int>(tables.server("launchgift").size());
}

bool hasLaunchGift(const Player& player, const Tables& tables) {
    return player.giftTakenOn == 0 && player.giftDay <= giftDays(tables);
}

// The rewards for opening packs. Each tier needs a number of cards from packs.
const Json& drawTiers(const Tables& tables) {
    return tables.server("draws")["awards"];
}

bool isTierTaken(const Player& player, int tier) {
    return std::ranges::count(player.drawAwardsTaken, tier) > 0;
}

bool isTierWaiting(const Player& player, const Tables& tables, int tier) {
    const Json& entry = drawTiers(tables)[tier];
    return entry.isObject() && player.drawnCards >= entry["value"].integer() && !isTierTaken(player, tier);
}

Seconds drawPeriod(const Tables& tables) {
    return std::max(1, tables.server("draws")["award_days"].integer()) * oneDay;
}

// Starts a new period for pack rewards if the old one is over. Its unclaimed rewards are sent by mail.
// Returns true if there is a new period.
bool updateDrawPeriod(Turn& turn) {
    Player& player = turn.player;
    // If the clock was ahead before, the end of the period is too far in the future.
    player.drawAwardEnds = std::min(player.drawAwardEnds, turn.now + drawPeriod(turn.tables));
    if (turn.now < player.drawAwardEnds) return false;
    Json unclaimed = Json::object();
    for (int tier = 0; tier < static_cast<int>(drawTiers(turn.tables).size()); ++tier) {
        if (isTierWaiting(player, turn.tables, tier))
            addAward(unclaimed, drawTiers(turn.tables)[tier]["award"]);
    }
    if (!unclaimed.empty()) sendMail(turn, "draws", {}, unclaimed);
    player.drawnCards = 0;
    player.drawAwardsTaken.clear();
    player.drawAwardEnds = turn.now + drawPeriod(turn.tables);
    return true;
}

// Corrects the player's day if the clock was ahead by several days. If it was ahead by one day, nothing
// changes: when a clock goes back past midnight, the player must not get the daily rewards twice.
void forgetWrongDay(Player& player, Seconds now) {
    if (player.today <= dayOf(nextMidnight(now))) return;
    player.today = dayOf(now);
    // The calendars need no correction. They only check that their reward was not claimed today.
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
    continueCalendar(player.signDay, player.signedOn, today);
    if (player.signDay > static_cast<int>(turn.tables["sign_config"].size())) player.signDay = 1;
    continueCalendar(player.giftDay, player.giftTakenOn, today);
    drawDailyTasks(turn);
    return true;
}

Json signState(const Player& player, Seconds now) {
    return Json::object({{"refresh_time", nextMidnight(now)},
                         {"can_sign_today", player.signedOn == 0},
                         {"now_sign_day", player.signDay}});
}

Json launchGift(const Player& player, const Tables& tables) {
    const bool isTaken = player.giftTakenOn != 0;
    const int laterDays = giftDays(tables) - player.giftDay;
    return Json::object({{"has_got", isTaken},
                         {"remian_days", isTaken ? laterDays : laterDays + 1},
                         {"now_gift_index", std::to_string(player.giftDay)},
                         {"awards", tables.server("launchgift")}});
}

}  // namespace

bool updateDailyData(Turn& turn) {
    const bool isNewPeriod = updateDrawPeriod(turn);
    const bool isNewDay = updateDay(turn);
    return isNewPeriod || isNewDay;
}

bool hasGift(const Player& player, const Tables& tables) {
    const int tiers = static_cast<int>(drawTiers(tables).size());
    for (int tier = 0; tier < tiers; ++tier) {
        if (isTierWaiting(player, tables, tier)) return true;
    }
    return player.signedOn == 0 || hasLaunchGift(player, tables);
}

bool hasCityAward(const Player& player) {
    return !player.capital_city.empty() && player.cityAwardOn != player.today;
}

Json drawAwards(const Player& player, const Tables& tables) {
    Json tiers = Json::list();
    for (const Json& entry : drawTiers(tables).items()) {
        const int tier = static_cast<int>(tiers.size());
        tiers.add(Json::object({{"has_got", isTierTaken(player, tier)},
                                {"value", entry["value"]},
                                {"now_value", player.drawnCards},
                                {"award", entry["award"]}}));
    }
    return Json::object({{"info", tiers}, {"end_time", player.drawAwardEnds}});
}

Json activities(const Player& player, const Tables& tables, Seconds now) {
    Json all = Json::object({{"timingboxes", timingBoxes(player, now)}, {"sign", signState(player, now)}});
    if (player.giftDay <= giftDays(tables)) all.set("launchgift", launchGift(player, tables));
    return all.set("gachaward", drawAwards(player, tables)).set("frist_charge_award", player.isFirstCharge);
}

void getSignAward(Turn& turn) {
    require(turn.player.signedOn == 0, "You have signed in today.");
    give(turn, turn.tables["sign_config"][std::to_string(turn.player.signDay)]["award"]);
    turn.player.signedOn = turn.player.today;
}

void getLaunchGift(Turn& turn) {
    require(hasLaunchGift(turn.player, turn.tables), "Today's gift is yours already.");
    give(turn, turn.tables.server("launchgift")[std::to_string(turn.player.giftDay)]["award"]);
    turn.player.giftTakenOn = turn.player.today;
}

void getDrawAward(Turn& turn) {
    const int tier = turn.integer("step");
    const bool isWaiting = tier >= 0 && isTierWaiting(turn.player, turn.tables, tier);
    // The client may still show the rewards of the previous period.
    require(isWaiting || !hasUnclaimedMail(turn.player, "draws"),
            "This event is over. Your rewards are in your mail.");
    require(isWaiting, "This reward is not yours yet.");
    const Json& award = drawTiers(turn.tables)[tier]["award"];
    turn.player.drawAwardsTaken.push_back(tier);
    give(turn, award);
    turn.data.set("award", award).set("gachaward", drawAwards(turn.player, turn.tables));
}

void getCityAward(Turn& turn) {
    require(hasCityAward(turn.player), "Your capital has nothing for you today.");
    const Json& rule = turn.tables.server("capital_award");
    City& capital = turn.player.cities[turn.player.capital_city];
    const int share = capital.reputation_lv + 1;  // the gift grows with the player's rank in the city
    Json award = Json::object({{"coin", rule["coin"].integer() * share}});
    give(turn, award);
    const int tokens = rule["city_jeton"].integer() * share;
    capital.jeton += tokens;
    award.set("city_jeton", tokens);
    turn.player.cityAwardOn = turn.player.today;
    countDeed(turn, "chest_opened");  // the client shows the gift as a chest
    turn.data.set(
        "login_awards",
        Json::list({Json::object(
            {{"type", "city"}, {"title", rule["title"]}, {"content1", rule["content"]}, {"award", award}})}));
}
