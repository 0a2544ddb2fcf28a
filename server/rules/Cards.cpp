#include "rules/Cards.h"

#include <algorithm>

#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"

namespace {

OwnedCard& requestedCard(Turn& turn) {
    const auto card = turn.player.cards.find(turn.text("card_id"));
    require(card != turn.player.cards.end() && turn.tables.card(card->first), "You do not know this card.");
    return card->second;
}

// Returns the cost of each upgrade of a card.
const Json& costsOf(const Tables& tables, const std::string& card) {
    return tables["cardup_config"]["lvup_consume"][tables.card(card)->upgrade];
}

int soulsFor(const Turn& turn, const std::string& card) {
    const CardInfo* info = turn.tables.card(card);
    return info ? turn.tables["cardup_config"]["dismiss_product_heroSoul"][std::to_string(info->quality)]
                      .integer()
                : 0;
}

// Releases all copies except `kept`. Returns how many have been released.
int releaseCopies(Turn& turn, const std::string& id, OwnedCard& card, int kept) {
    const int spare = card.num - kept;
    if (spare <= 0) return 0;
    card.num -= spare;
    turn.player.heroSoul += spare * soulsFor(turn, id);
    removeSpentCopies(turn, id);
    return spare;
}

std::string drawCard(Turn& turn, int quality) {
    return turn.dice.pick(turn.tables.cards([&](const CardInfo& card) { return card.quality == quality; }));
}

int bestQuality(const Turn& turn, const std::vector<std::string>& cards) {
    int best = 0;
    for (const std::string& card : cards) best = std::max(best, turn.tables.card(card)->quality);
    return best;
}

// Replaces the first card if the pack has to contain a better one: some packs guarantee a quality every time,
// others once in a certain number of packs.
void addGuaranteedCards(Turn& turn, const Json& rule, std::vector<std::string>& cards) {
    if (rule.has("always") && bestQuality(turn, cards) < rule["always"].integer()) {
        cards.front() = drawCard(turn, rule["always"].integer());
    }
    for (const Json& promise : rule["promises"].items()) {
        const int quality = promise["quality"].integer();
        int& without = turn.player.counts["packs_without_" + std::to_string(quality)];
        ++without;
        if (without >= promise["packs"].integer() && bestQuality(turn, cards) < quality) {
            cards.front() = drawCard(turn, quality);
        }
        if (bestQuality(turn, cards) >= quality) without = 0;
    }
}

std::vector<std::string> drawPack(Turn& turn, const std::string& type) {
    const Json& rule = turn.tables.server("draws")[type];
    if (rule.has("first")) {
        int& packsOpened = turn.player.counts["first_pack_" + type];
        ++packsOpened;
        if (packsOpened == 1) return rule["first"].texts();
    }
    std::vector<int> odds;
    for (const Json& chance : rule["odds"].items()) odds.push_back(chance.integer());
    std::vector<std::string> cards;
    for (int i = 0; i < turn.tables.server("draws")["cards"].integer(); ++i) {
        cards.push_back(drawCard(turn, turn.dice.weighted(odds)));
    }
    addGuaranteedCards(turn, rule, cards);
    return cards;
}

std::string packType(const Turn& turn) {
    const std::string& type = turn.text("gacha_type");
    if (type != "coin" && type != "diamond") reject("There is no such pack.");
    return type;
}

}  // namespace

bool canUpgrade(const Tables& tables, const std::string& id, const OwnedCard& card) {
    return tables.card(id) && card.lv < tables.common("max_card_lv") &&
           card.num > costsOf(tables, id)["cardnum"][card.lv - 1].integer();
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
    const Json& costs = costsOf(turn.tables, id);
    const int copies = costs["cardnum"][card.lv - 1].integer();
    require(card.num > copies, "You need more spare copies of this card.");
    pay(turn.player.heroSoul, costs["heroSoul"][card.lv - 1].integer(), "souls");
    card.num -= copies;
    ++card.lv;
    removeSpentCopies(turn, id);
    countDeed(turn, "card_raised");
}

void dismissCard(Turn& turn) {
    const std::string &type = turn.text("dismiss_type"), &shown = turn.text("card_id");
    int released = 0;
    if (type == "all_keep_one") {
        // The player has agreed that the selected card leaves its teams. Of all other cards, the copies in
        // teams are kept.
        for (auto& [id, card] : turn.player.cards) {
            const int kept = id == shown ? 1 : std::max(1, copiesInTeams(turn.player, id));
            released += releaseCopies(turn, id, card, kept);
        }
    } else {
        OwnedCard& card = requestedCard(turn);
        if (type != "dismiss_one" && type != "keep_one") reject("There is no such wish.");
        released = releaseCopies(turn, shown, card, type == "keep_one" ? 1 : std::max(0, card.num - 1));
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
    ++turn.player.items["gacha" + type + "_item"];
}
