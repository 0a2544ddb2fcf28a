// The chests of the challenge rooms: when they get new rewards, and what a reward contains.
#include "rules/FloorChest.h"

#include <algorithm>

#include "rules/Purse.h"

namespace {

int maxRewards(const Tables& tables) {
    return tables.common("challenge_award_cnt");
}

Seconds refillTime(const Tables& tables) {
    return std::max(1, tables.common("refresh_challenge_award_cnt_hour")) * Seconds{3600};
}

// Returns a random card of a city, or "" if the city has no cards.
std::string drawCardOf(Turn& turn, const std::string& city) {
    const int quality = turn.dice.weighted(turn.tables.server("chests")["floor_card_odds"].integers());
    const auto isOfCity = [&](const CardInfo& card) { return std::to_string(card.camp) == city; };
    auto cards =
        turn.tables.cards([&](const CardInfo& card) { return isOfCity(card) && card.quality == quality; });
    if (cards.empty()) cards = turn.tables.cards(isOfCity);  // a city may have no card of this quality
    return turn.dice.pick(cards);
}

}  // namespace

void fillChest(Floor& floor, const Tables& tables) {
    floor.claims = maxRewards(tables);
}

// The first opening of a chest sets the time of its next refill, which never becomes 0 again.
bool wasChestOpened(const Floor& floor) {
    return floor.refill > 0;
}

// The client also calculates the refills, so client and server must use the same rule.
void refillChest(Floor& floor, const Tables& tables, Seconds now) {
    if (floor.status == Floor::locked) return;
    if (!wasChestOpened(floor)) {
        floor.claims = std::max(floor.claims, maxRewards(tables));  // the table may have changed
        return;
    }
    // The stored time is too far in the future if it was saved while the clock was ahead.
    floor.refill = std::min(floor.refill, now + refillTime(tables));
    while (floor.claims < maxRewards(tables) && floor.refill <= now) {
        ++floor.claims;
        floor.refill += refillTime(tables);
    }
}

// The card of the reward is drawn the first time and then stored, so that the player gets the card that was
// shown.
Json nextReward(Turn& turn, Floor& floor) {
    const std::string& city = turn.text("city_id");
    if (floor.boxCard.empty()) floor.boxCard = drawCardOf(turn, city);
    Json award = turn.tables["challenge_config"][city][turn.text("floor")]["_award"];
    if (!floor.boxCard.empty()) addAward(award, cardAward(floor.boxCard));
    return award;
}

Json takeReward(Turn& turn, Floor& floor) {
    const Json award = nextReward(turn, floor);
    floor.boxCard.clear();
    // If the chest was full, the time until its next refill starts now.
    const bool wasFull = floor.claims >= maxRewards(turn.tables);  // more if the table has changed
    if (wasFull) floor.refill = turn.now + refillTime(turn.tables);
    --floor.claims;
    return award;
}
