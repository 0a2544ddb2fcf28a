// The rewards for opening card packs. To reach a tier, the player must have drawn a certain number of cards
// from packs during the current period.
#include "rules/PackRewards.h"

#include <algorithm>

#include "rules/Mails.h"
#include "rules/Purse.h"

namespace {

constexpr const char* mailOfPeriod = "draws";

const Json& tiersOf(const Tables& tables) {
    return tables.server("draws")["awards"];
}

int countTiers(const Tables& tables) {
    return static_cast<int>(tiersOf(tables).size());
}

Seconds lengthOfPeriod(const Tables& tables) {
    constexpr Seconds oneDay = 24 * 3600;
    return std::max(1, tables.server("draws")["award_days"].integer()) * oneDay;
}

bool isClaimed(const Player& player, int tier) {
    return std::ranges::count(player.drawAwardsTaken, tier) > 0;
}

// True if the player has reached a tier, but has not claimed its reward.
bool isClaimable(const Player& player, const Tables& tables, int tier) {
    const Json& entry = tiersOf(tables)[tier];
    return entry.isObject() && player.drawnCards >= entry["value"].integer() && !isClaimed(player, tier);
}

// Sends the player a mail with the rewards that they did not claim in the last period.
void mailUnclaimedRewards(Turn& turn) {
    Json unclaimed = Json::object();
    for (int tier = 0; tier < countTiers(turn.tables); ++tier) {
        if (isClaimable(turn.player, turn.tables, tier))
            addAward(unclaimed, tiersOf(turn.tables)[tier]["award"]);
    }
    if (!unclaimed.empty()) sendMail(turn, mailOfPeriod, {}, unclaimed);
}

}  // namespace

bool updatePackPeriod(Turn& turn) {
    Player& player = turn.player;
    const Seconds nextEnd = turn.now + lengthOfPeriod(turn.tables);
    // The stored end is too far in the future if the period started while the clock was ahead.
    player.drawAwardEnds = std::min(player.drawAwardEnds, nextEnd);
    if (turn.now < player.drawAwardEnds) return false;
    mailUnclaimedRewards(turn);
    player.drawnCards = 0;
    player.drawAwardsTaken.clear();
    player.drawAwardEnds = nextEnd;
    return true;
}

bool hasPackReward(const Player& player, const Tables& tables) {
    for (int tier = 0; tier < countTiers(tables); ++tier) {
        if (isClaimable(player, tables, tier)) return true;
    }
    return false;
}

Json packRewards(const Player& player, const Tables& tables) {
    Json tiers = Json::list();
    for (int tier = 0; tier < countTiers(tables); ++tier) {
        const Json& entry = tiersOf(tables)[tier];
        tiers.add(Json::object({{"has_got", isClaimed(player, tier)},
                                {"value", entry["value"]},
                                {"now_value", player.drawnCards},
                                {"award", entry["award"]}}));
    }
    return Json::object({{"info", tiers}, {"end_time", player.drawAwardEnds}});
}

void getPackReward(Turn& turn) {
    const int tier = turn.integer("step");
    if (tier < 0 || !isClaimable(turn.player, turn.tables, tier)) {
        // The client may still show the rewards of the previous period.
        const bool isPeriodOver = hasUnclaimedMail(turn.player, mailOfPeriod);
        throw Refusal(isPeriodOver ? "This event is over. Your rewards are in your mail."
                                   : "This reward is not yours yet.");
    }
    const Json& award = tiersOf(turn.tables)[tier]["award"];
    turn.player.drawAwardsTaken.push_back(tier);
    give(turn, award);
    turn.data.set("award", award).set("gachaward", packRewards(turn.player, turn.tables));
}
