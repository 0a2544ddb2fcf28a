// The requests about single cards: summoning, upgrading and releasing them. For each card that a player
// knows, the server stores the number of copies, which may be 0.
#include "rules/Cards.h"

#include <algorithm>

#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"

namespace {

// Returns the card that a request names. The player can summon it, but does not always own a copy.
OwnedCard& requestedCard(Turn& turn) {
    const auto card = turn.player.cards.find(turn.text("card_id"));
    require(card != turn.player.cards.end() && turn.tables.card(card->first), "You do not know this card.");
    return card->second;
}

// Returns the table row with the costs of a card's upgrades. Many cards use the same row.
const Json& costsOf(const Tables& tables, const std::string& id) {
    return tables["cardup_config"]["lvup_consume"][tables.card(id)->upgradeCosts];
}

// Returns how many copies the next upgrade of a card uses up. Expects a card below the maximum level.
int copiesForUpgrade(const Tables& tables, const std::string& id, const OwnedCard& card) {
    return costsOf(tables, id)["cardnum"][card.lv - 1].integer();
}

// Returns how many souls the player gets for releasing a copy of a card.
int soulsFor(const Turn& turn, const std::string& id) {
    const CardInfo* info = turn.tables.card(id);
    if (!info) return 0;
    return turn.tables["cardup_config"]["dismiss_product_heroSoul"][std::to_string(info->quality)].integer();
}

// Releases all copies except `kept`. Returns how many have been released.
int releaseCopies(Turn& turn, const std::string& id, OwnedCard& card, int kept) {
    const int spare = card.num - kept;
    if (spare <= 0) return 0;
    card.num -= spare;
    addTo(turn.player.heroSoul, spare * soulsFor(turn, id));
    removeLostCopiesFromTeams(turn, id);
    return spare;
}

bool hasMaximumLevel(const Tables& tables, const OwnedCard& card) {
    return card.lv >= tables.common("max_card_lv");
}

// One copy must remain after the upgrade.
bool hasCopiesForUpgrade(const Tables& tables, const std::string& id, const OwnedCard& card) {
    return card.num > copiesForUpgrade(tables, id, card);
}

}  // namespace

bool canUpgrade(const Tables& tables, const std::string& id, const OwnedCard& card) {
    return tables.card(id) && !hasMaximumLevel(tables, card) && hasCopiesForUpgrade(tables, id, card);
}

void summonCard(Turn& turn) {
    OwnedCard& card = requestedCard(turn);
    require(card.num == 0, "You own this card already.");
    const int quality = turn.tables.card(turn.text("card_id"))->quality;
    payGold(turn, turn.tables["cardup_config"]["summon_coe"][std::to_string(quality)].integer());
    giveCard(turn, turn.text("card_id"), 1);
}

void upgradeCard(Turn& turn) {
    OwnedCard& card = requestedCard(turn);
    require(turn.integer("lv_num") == 1, "One level at a time.");
    require(card.num > 0, "You do not own this card yet.");
    require(!hasMaximumLevel(turn.tables, card), "This card has reached its full strength.");
    const std::string& id = turn.text("card_id");
    require(hasCopiesForUpgrade(turn.tables, id, card), "You need more spare copies of this card.");
    pay(turn.player.heroSoul, costsOf(turn.tables, id)["heroSoul"][card.lv - 1].integer(), "souls");
    card.num -= copiesForUpgrade(turn.tables, id, card);
    ++card.lv;
    removeLostCopiesFromTeams(turn, id);  // refuses the request if the current team would be empty
    countDeed(turn, "card_raised");
}

void dismissCard(Turn& turn) {
    const std::string& type = turn.text("dismiss_type");
    const std::string& selected = turn.text("card_id");
    int released = 0;
    if (type == "dismiss_one") {
        OwnedCard& card = requestedCard(turn);
        const int kept = std::max(0, card.num - 1);  // may be 0, because the player can summon the card again
        released = releaseCopies(turn, selected, card, kept);
    } else if (type == "keep_one") {
        released = releaseCopies(turn, selected, requestedCard(turn), 1);
    } else if (type == "all_keep_one") {
        // The player has agreed to remove the selected card from their teams. Copies of other cards are kept
        // if a team needs them.
        for (auto& [id, card] : turn.player.cards) {
            const int kept = id == selected ? 1 : std::max(1, mostCopiesInOneTeam(turn.player, id));
            released += releaseCopies(turn, id, card, kept);
        }
    } else {
        throw ImpossibleRequest("Cards cannot be released like this.");
    }
    require(released > 0, "There is no copy to spare.");
}

void turnOffNew(Turn& turn) {
    requestedCard(turn).is_new = false;
}
