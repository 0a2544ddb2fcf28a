// Card packs: buying them and opening them. There are two types: "coin" for gold and "diamond" for diamonds.
#include "rules/Packs.h"

#include <algorithm>

#include "rules/Purse.h"
#include "rules/Tasks.h"

namespace {

int bestQuality(const Turn& turn, const std::vector<std::string>& cards) {
    int best = 0;
    for (const std::string& card : cards) best = std::max(best, turn.tables.card(card)->quality);
    return best;
}

// Some packs guarantee a card of a certain quality, either in every pack ("always") or once in a certain
// number of packs ("promises"). If the pack contains no such card, its first card is replaced by one.
void keepPromises(Turn& turn, const Json& rule, std::vector<std::string>& cards) {
    if (rule.has("always") && bestQuality(turn, cards) < rule["always"].integer()) {
        cards.front() = drawCard(turn, rule["always"].integer());
    }
    for (const Json& promise : rule["promises"].items()) {
        const int quality = promise["quality"].integer();
        // The number of packs since the last card of this quality or better.
        int& packsWithout = turn.player.counts["packs_without_" + std::to_string(quality)];
        ++packsWithout;
        const bool isDue = packsWithout >= promise["packs"].integer();
        if (isDue && bestQuality(turn, cards) < quality) cards.front() = drawCard(turn, quality);
        if (bestQuality(turn, cards) >= quality) packsWithout = 0;
    }
}

// Draws the cards of a pack. The first pack of some types has the same cards for all players. It does not
// count towards the next guaranteed card.
std::vector<std::string> drawPack(Turn& turn, const std::string& type) {
    const Json& rule = turn.tables.server("draws")[type];
    if (rule.has("first")) {
        int& packsOpened = turn.player.counts["first_pack_" + type];  // despite its name, counts all packs
        ++packsOpened;
        if (packsOpened == 1) return rule["first"].texts();
    }
    const std::vector<int> odds = rule["odds"].integers();  // by quality
    std::vector<std::string> cards;
    const int packSize = turn.tables.server("draws")["cards"].integer();
    for (int i = 0; i < packSize; ++i) {
        cards.push_back(drawCard(turn, turn.dice.weighted(odds)));
    }
    keepPromises(turn, rule, cards);
    return cards;
}

// Returns the id of the item for an unopened pack.
std::string itemOf(const std::string& type) {
    return "gacha" + type + "_item";
}

std::string requestedType(const Turn& turn) {
    const std::string& type = turn.text("gacha_type");
    requirePossible(type == "coin" || type == "diamond", "There is no such pack.");
    return type;
}

}  // namespace

std::string drawCard(Turn& turn, int quality) {
    return turn.dice.pick(turn.tables.cards([&](const CardInfo& card) { return card.quality == quality; }));
}

void openPack(Turn& turn) {
    const std::string type = requestedType(turn);
    takeItem(turn, itemOf(type));
    const std::vector<std::string> cards = drawPack(turn, type);
    for (const std::string& card : cards) giveCard(turn, card, 1);
    turn.player.drawnCards += static_cast<int>(cards.size());
    countDeed(turn, "pack_opened");
    turn.data.set("get_cards", cards);
}

void buyPack(Turn& turn) {
    const std::string type = requestedType(turn);
    if (type == "coin") {
        payGold(turn, turn.tables.common("gacha_coin"));
    } else {
        payDiamonds(turn, turn.tables.common("gacha_diamond"));
    }
    addTo(turn.player.items[itemOf(type)], 1);
}
