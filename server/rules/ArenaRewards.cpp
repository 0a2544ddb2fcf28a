// The end of a run in the arena: the reward for the won battles, and an offer to buy the cards of the run.
#include <algorithm>

#include "rules/Arena.h"
#include "rules/ArenaRun.h"
#include "rules/Purse.h"

namespace {

const Json& rules(const Turn& turn) {
    return turn.tables.server("arena");
}

Json awardFor(const Turn& turn, const ArenaRun& run, int factor) {
    Json award = Json::object();
    for (const auto& [name, amount] : rules(turn)["award_for_win"].members()) {
        if (run.win > 0) award.set(name, amount.integer() * run.win * factor);
    }
    for (const Json& pack : rules(turn)["packs"].items()) {
        if (run.win >= pack["wins"].integer()) addAward(award, itemAward(pack["item"].text(), factor));
    }
    return award;
}

// Returns the cards that the player may buy after a run: the picks that the player does not own yet.
std::vector<std::string> offeredCards(const Player& player) {
    std::vector<std::string> cards = player.discountCards;
    std::erase_if(cards, [&](const std::string& card) {
        const auto owned = player.cards.find(card);
        return owned != player.cards.end() && owned->second.num > 0;
    });
    return cards;
}

// Better cards cost more.
int priceOf(const Turn& turn, const std::vector<std::string>& cards) {
    int price = 0;
    for (const std::string& card : cards) {
        const CardInfo* info = turn.tables.card(card);
        const int quality = info ? info->quality : 0;
        price += rules(turn)["card_price"].integer() * (quality + 1);
    }
    return price;
}

}  // namespace

void getArenaAward(Turn& turn) {
    ArenaRun& run = requestedRun(turn);
    require(run.step == ArenaRun::over, "Your run is not over yet.");
    const Json award = awardFor(turn, run, isElite(turn) ? rules(turn)["pvp_factor"].integer() : 1);
    const bool hasAllPicks = run.picks.size() == Slots().size();
    turn.player.discountCards = hasAllPicks ? run.picks : std::vector<std::string>();
    turn.data.set("awards", award)
        .set("title", isElite(turn) ? "Elite Arena" : "Arena")
        .set("content0", "Battles won: " + std::to_string(run.win))
        .set("content1",
             run.win > 0 ? "Battles lost: " + std::to_string(run.lose) : "Rewards begin with the first win.")
        .set("cards_price", priceOf(turn, offeredCards(turn.player)));
    if (!isElite(turn)) ++turn.player.counts["arenaRuns"];  // a run that was given up counts, too
    run = {};
    give(turn, award);
}

// Nothing to do: the reply to "get_award" already shows the rewards.
void viewArenaAward(Turn&) {}

void buyDiscountCards(Turn& turn) {
    const std::vector<std::string> cards = offeredCards(turn.player);
    require(!cards.empty(), "This offer is over.");
    payDiamonds(turn, priceOf(turn, cards));
    turn.player.discountCards = {};
    for (const std::string& card : cards) giveCard(turn, card, 1);
}
