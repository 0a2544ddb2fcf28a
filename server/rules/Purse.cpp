// Prices and rewards: everything that takes money, items and cards from a player or gives them.
#include "rules/Purse.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "rules/Fame.h"
#include "rules/Stamina.h"

namespace {

constexpr int maxAmount = 2'000'000'000;

// Adds cards or items, which are pairs [id, number]. Pairs with the same id are combined.
void addPairs(Json& sum, const std::string& kind, const Json& pairs) {
    Json::List merged = sum[kind].items();
    for (const Json& pair : pairs.items()) {
        const auto same = std::ranges::find_if(merged, [&](const Json& old) { return old[0] == pair[0]; });
        if (same == merged.end()) {
            merged.push_back(pair);
        } else {
            const int total = (*same)[1].integer() + pair[1].integer();
            *same = Json::list({pair[0], total});
        }
    }
    sum.set(kind, std::move(merged));
}

}  // namespace

void addTo(int& purse, int amount) {
    purse = static_cast<int>(std::clamp<std::int64_t>(std::int64_t{purse} + amount, 0, maxAmount));
}

void pay(int& purse, int price, const std::string& currency) {
    if (price < 0) throw std::runtime_error("A price is negative.");  // a mistake in the tables
    if (purse < price)
        throw Refusal("You need more " + currency + ". You have " + std::to_string(purse) + ".");
    purse -= price;
}

void payGold(Turn& turn, int price) {
    pay(turn.player.coin, price, "gold");
}

void payDiamonds(Turn& turn, int price) {
    pay(turn.player.diamond, price, "diamonds");
}

void takeItem(Turn& turn, const std::string& item) {
    const std::string name = turn.tables["item_config"][item]["name"].text();
    pay(turn.player.items[item], 1, name.empty() ? "items" : name + "s");
}

// Every member that a reward can have needs a line here. Others are ignored.
void give(Turn& turn, const Json& award) {
    Player& player = turn.player;
    addTo(player.coin, award["coin"].integer());
    addTo(player.heroSoul, award["heroSoul"].integer());
    addTo(player.diamond, award["diamond"].integer());
    addTo(player.invade_jeton, award["invade_jeton"].integer());
    for (const Json& card : award["card"].items()) giveCard(turn, card[0].text(), card[1].integer());
    for (const Json& item : award["item"].items()) addTo(player.items[item[0].text()], item[1].integer());
    giveReputation(turn, award["reputation"].integer());
    giveStamina(turn, award["stamina"].integer());
    giveExperience(turn, award["exp"].integer());
}

void giveCard(Turn& turn, const std::string& id, int copies) {
    if (!turn.tables.card(id) || copies <= 0) return;
    OwnedCard& card = turn.player.cards[id];
    if (card.num == 0) card.is_new = true;
    addTo(card.num, copies);
}

void addAward(Json& sum, const Json& award) {
    for (const auto& [name, value] : award.members()) {
        if (value.isList()) {
            addPairs(sum, name, value);
        } else {
            sum.set(name, sum[name].integer() + value.integer());
        }
    }
}

Json cardAward(const std::string& card, int copies) {
    return Json::object({{"card", Json::list({Json::list({card, copies})})}});
}

Json itemAward(const std::string& item, int count) {
    return Json::object({{"item", Json::list({Json::list({item, count})})}});
}

int amountForLevel(const Json& rule, int level) {
    const double base = rule[0].number(), perLevel = rule[1].number();
    return static_cast<int>(std::lround(base + perLevel * level));
}

Json partOf(const Json& award, double share) {
    Json part = Json::object();
    for (const auto& [name, value] : award.members()) {
        if (value.isList()) continue;  // cards and items cannot be divided
        const int amount = static_cast<int>(value.integer() * share);
        if (amount > 0) part.set(name, amount);
    }
    return part;
}

void giveExperience(Turn& turn, int experience) {
    Player& player = turn.player;
    addTo(player.exp, experience);
    while (player.lv < turn.tables.common("max_user_lv")) {
        const Json& next = turn.tables["userlv_config"][std::to_string(player.lv + 1)];
        const Json& required = next["exp"];  // the total since the first level
        if (required.isNull() || player.exp < required.integer()) break;
        ++player.lv;
        ++player.nature_remain;
        // If the player's stamina was full before, it is full at the new level, too, so no recovery has to
        // start.
        giveStamina(turn, next["lv_add_stamina"].integer());
    }
}
