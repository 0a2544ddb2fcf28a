// The two reward calendars: the daily sign-in, which starts again after its last day, and the launch gift,
// which new players get for some days. The player claims the reward of the current day. The next day then
// starts at midnight.
#include "rules/Calendars.h"

#include "rules/Purse.h"

namespace {

// Stored as the claim date until the player claims the current day's reward.
constexpr int notClaimed = 0;

// Starts the next day of a calendar if the current day's reward was claimed on another date. This can be a
// future date if the clock was ahead, but the player must not have to wait for it.
void continueCalendar(int& day, int& claimedOn, int today) {
    if (claimedOn == notClaimed || claimedOn == today) return;
    ++day;
    claimedOn = notClaimed;
}

int countGifts(const Tables& tables) {
    return static_cast<int>(tables.server("launchgift").size());
}

bool canSignIn(const Player& player) {
    return player.signedOn == notClaimed;
}

bool canTakeGift(const Player& player, const Tables& tables) {
    return player.giftTakenOn == notClaimed && player.giftDay <= countGifts(tables);
}

}  // namespace

void continueCalendars(Turn& turn) {
    Player& player = turn.player;
    continueCalendar(player.signDay, player.signedOn, player.today);
    const int lastSignDay = static_cast<int>(turn.tables["sign_config"].size());
    if (player.signDay > lastSignDay) player.signDay = 1;
    continueCalendar(player.giftDay, player.giftTakenOn, player.today);
}

bool hasCalendarReward(const Player& player, const Tables& tables) {
    return canSignIn(player) || canTakeGift(player, tables);
}

Json signInCalendar(const Player& player, Seconds now) {
    return Json::object({{"refresh_time", nextMidnight(now)},
                         {"can_sign_today", canSignIn(player)},
                         {"now_sign_day", player.signDay}});
}

Json launchGiftCalendar(const Player& player, const Tables& tables) {
    const bool isOver = player.giftDay > countGifts(tables);
    if (isOver) return {};
    const bool isClaimed = player.giftTakenOn != notClaimed;
    const int laterGifts = countGifts(tables) - player.giftDay;
    const int unclaimedGifts = isClaimed ? laterGifts : laterGifts + 1;
    return Json::object({{"has_got", isClaimed},
                         {"remian_days", unclaimedGifts},
                         {"now_gift_index", std::to_string(player.giftDay)},
                         {"awards", tables.server("launchgift")}});
}

void getSignAward(Turn& turn) {
    require(canSignIn(turn.player), "You have signed in today.");
    give(turn, turn.tables["sign_config"][std::to_string(turn.player.signDay)]["award"]);
    turn.player.signedOn = turn.player.today;
}

void getLaunchGift(Turn& turn) {
    require(canTakeGift(turn.player, turn.tables), "Today's gift is yours already.");
    give(turn, turn.tables.server("launchgift")[std::to_string(turn.player.giftDay)]["award"]);
    turn.player.giftTakenOn = turn.player.today;
}
