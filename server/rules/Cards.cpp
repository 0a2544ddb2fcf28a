#include "rules/Cards.h"

#include <algorithm>

#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"

namespace {

// Returns the card that a request names. The player knows it, but may own no copy (`num` is 0).
OwnedCard& requestedCard(Turn& turn) {
    const auto card = turn.player.cards.find(turn.text("card_id"));
    require(card != turn.player.cards.end() && turn.tables.card(card->first), "You do not know this card.");
    return card->second;
}

// Returns the cost of each upgrade of a card.
const Json& costsOf(const Tables& tables, const std::string& card) {
    return tables["cardup_config"]["lvup_consume"][tables.card(card)->upgrade];
}

// Returns how many copies the next upgrade of a card uses up.
int copiesForUpgrade(const Tables& tables, const std::string& id, const OwnedCard& card) {
    return costsOf(tables, id)["cardnum"][card.lv - 1].integer();
}

// Returns the souls for releasing a copy.
int soulsFor(const Turn& turn, const std::string& card) {
    const CardInfo* info = turn.tables.card(card);
    if (!info) return 0;
    return turn.tables["cardup_config"]["dismiss_product_heroSoul"][std::to_string(info->quality)].integer();
}

// Releases all copies except `kept`. Returns how many have been released.
int releaseCopies(Turn& turn, const std::string& id, OwnedCard& card, int kept) {
    const int spare = card.num - kept;
    if (spare <= 0) return 0;
    card.num -= spare;
    addTo(turn.player.heroSoul, spare * soulsFor(turn, id));
    removeLostCopies(turn, id);
    return spare;
}

int bestQuality(const Turn& turn, const std::vector<std::string>& cards) {
    int best = 0;
    for (const std::string& card : cards) best = std::max(best, turn.tables.card(card)->quality);
    return best;
}

// Replaces the first card if the pack has to contain a better one. Some packs guarantee a quality every time
// ("always"), or once in a certain number of packs ("promises"). `counts` stores how many packs without this
// quality the player has opened since the last one.
void addGuaranteedCards(Turn& turn, const Json& rule, std::vector<std::string>& cards) {
    if (rule.has("always") && bestQuality(turn, cards) < rule["always"].integer()) {
        cards.front() = drawCard(turn, rule["always"].integer());
    }
    for (const Json& promise : rule["promises"].items()) {
        const int quality = promise["quality"].integer();
        int& packsWithout = turn.player.counts["packs_without_" + std::to_string(quality)];
        ++packsWithout;
        const bool isDue = packsWithout >= promise["packs"].integer();
        if (isDue && bestQuality(turn, cards) < quality) cards.front() = drawCard(turn, quality);
        if (bestQuality(turn, cards) >= quality) packsWithout = 0;
    }
}

// Draws the cards of a pack. The first pack of some types has the same cards for all players.
std::vector<std::string> drawPack(Turn& turn, const std::string& type) {
    const Json& rule = turn.tables.server("draws")[type];
    if (rule.has("first")) {
        int& packsOpened = turn.player.counts["first_pack_" + type];
        ++packsOpened;
        if (packsOpened == 1) return rule["first"].texts();
    }
    const std::vector<int> odds = rule["odds"].integers();  // by quality
    std::vector<std::string> cards;
    const int packSize = turn.tables.server("draws")["cards"].integer();
    for (int i = 0; i < packSize; ++i) {
        cards.push_back(drawCard(turn, turn.dice.weighted(odds)));
    }
    addGuaranteedCards(turn, rule, cards);
    return cards;
}

std::string packType(const Turn& turn) {
    const std::string& type = turn.text("gacha_type");
    if (type != "coin" && type != "diamond") throw ImpossibleRequest("There is no such pack.");
    return type;
}

}  // namespace

bool hasCopiesForUpgrade(const Tables& tables, const std::string& id, const OwnedCard& card) {
    return tables.card(id) && card.lv < tables.common("max_card_lv") &&
           card.num > copiesForUpgrade(tables, id, card);
}

std::string drawCard(Turn& turn, int quality) {
    return turn.dice.pick(turn.tables.cards([&](const CardInfo& card) { return card.quality == quality; }));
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
    require(card.lv < turn.tables.common("max_card_lv"), "This card has reached its full strength.");
    const std::string& id = turn.text("card_id");
    require(hasCopiesForUpgrade(turn.tables, id, card), "You need more spare copies of this card.");
    pay(turn.player.heroSoul, costsOf(turn.tables, id)["heroSoul"][card.lv - 1].integer(), "souls");
    card.num -= copiesForUpgrade(turn.tables, id, card);
    ++card.lv;
    removeLostCopies(turn, id);  // if this refuses, the payment is not saved either
    countDeed(turn, "card_raised");
}

void dismissCard(Turn& turn) {
    const std::string &type = turn.text("dismiss_type"), &selected = turn.text("card_id");
    int released = 0;
    if (type == "dismiss_one") {
        OwnedCard& card = requestedCard(turn);
        released = releaseCopies(turn, selected, card, std::max(0, card.num - 1));
    } else if (type == "keep_one") {
        released = releaseCopies(turn, selected, requestedCard(turn), 1);
    } else if (type == "all_keep_one") {
        // The player has agreed that the selected card leaves its teams. Of all other cards, the copies in
        // teams are kept.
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

void openPack(Turn& turn) {
    const std::string type = packType(turn);
    takeItem(turn, "gacha" + type + "_item");
    const std::vector<std::string> cards = drawPack(turn, type);
    for (const std::string& card : cards) giveCard(turn, card, 1);
    turn.player.drawnCards += static_cast<int>(cards.size());
    countDeed(turn, "pack_opened");
    turn.data.set("get_cards", cards);
}

void buyPack(Turn& turn) {
    const std::string type = packType(turn);
    if (type == "coin") {
        payGold(turn, turn.tables.common("gacha_coin"));
    } else {
        payDiamonds(turn, turn.tables.common("gacha_diamond"));
    }
    addTo(turn.player.items["gacha" + type + "_item"], 1);
}
