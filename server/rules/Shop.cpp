// The shops. Diamonds are bought for real money ("top-ups"), other goods for diamonds or for the tokens of a
// city or the war.
#include "rules/Shop.h"

#include <algorithm>

#include "rules/Arena.h"
#include "rules/Mails.h"
#include "rules/Purse.h"

namespace {

// The list of goods that are bought for real money: diamonds. All other goods are bought for diamonds.
constexpr const char* topUps = "diamond";

// True if the goods are nothing but tickets for the elite arena.
bool isTicket(const Json& goods) {
    const Json &award = goods["award"], &items = award["item"];
    return award.size() == 1 && items.size() == 1 && items[0][0] == "arenaticket_item";
}

bool isOnSale(const Turn& turn, const Json& goods) {
    if (isTicket(goods) && !hasEliteRivals(turn)) return false;  // there are no opponents
    // The tables contain times such as "2026-03-01 18:30:00" in UTC, which can be compared as text.
    const std::string now = utcText(turn.now);
    const std::string &start = goods["start_sale_time"].text(), &end = goods["end_sale_time"].text();
    return start <= now && (end.empty() || now < end);
}

// Adds the number that the player can still buy, if the goods are limited.
void addRemaining(Json& goods, const char* limit, const char* remaining, int bought) {
    if (goods.has(limit)) goods.set(remaining, std::max(0, goods[limit].integer() - bought));
}

// Returns the key under which a player's purchases of these goods are counted, for example "item7".
std::string countKeyOf(const std::string& list, const std::string& key) {
    return list + key;
}

// Returns goods together with how many of them the player may still buy. Refuses if they do not exist.
Json goodsFor(const Turn& turn, const std::string& list, const std::string& key) {
    const Player& player = turn.player;
    Json goods = turn.tables.server("shop")[list][key];
    require(goods.isObject(), "This is not sold here.");
    const std::string countKey = countKeyOf(list, key);
    addRemaining(goods, "daily_limit_cnt", "now_daily_limit_cnt", countOf(player.boughtToday, countKey));
    addRemaining(goods, "forever_limit_cnt", "now_forever_limit_cnt", countOf(player.boughtEver, countKey));
    if (list == topUps && countOf(player.boughtEver, countKey) > 0) goods.erase("exfirstcharge_award");
    return goods;
}

// Adds all goods that are on sale now. Their keys never change, even if other goods are added or removed.
void addCatalogue(const Turn& turn, Json& reply) {
    for (const char* list : {topUps, "item", "package"}) {
        Json shelf = Json::object();
        for (const auto& [key, goods] : turn.tables.server("shop")[list].members()) {
            if (isOnSale(turn, goods)) shelf.set(key, goodsFor(turn, list, key));
        }
        reply.set(list, std::move(shelf));
    }
}

bool isSoldOut(const Json& goods, const char* remaining) {
    return goods.has(remaining) && goods[remaining].integer() <= 0;
}

void buyForDiamonds(Turn& turn, const std::string& list, const std::string& key) {
    const Json goods = goodsFor(turn, list, key);
    require(isOnSale(turn, goods), "This is not on sale now.");
    require(!isSoldOut(goods, "now_forever_limit_cnt"), "This is sold out for you.");
    require(!isSoldOut(goods, "now_daily_limit_cnt"), "This is sold out for today. Come back tomorrow!");
    payDiamonds(turn, goods["cost_diamond"].integer());
    ++turn.player.boughtToday[countKeyOf(list, key)];
    ++turn.player.boughtEver[countKeyOf(list, key)];
    give(turn, goods["award"]);
}

// Delivers what the player has paid for. If the same order is reported again, nothing happens. There are no
// other conditions, because the player has already paid.
void topUp(Turn& turn, const std::string& key) {
    const Json goods = goodsFor(turn, topUps, key);
    // The server cannot ask an app store about an order. Depending on its settings, it either trusts the
    // client or refuses all payments.
    if (!turn.acceptsTestPayment) throw UnconfirmedPayment("This order is not paid.");
    const std::string& order = turn.text("orderid");
    requirePossible(!order.empty(), "There is no such order.");
    const bool isNewOrder = turn.store.addOrder(order, turn.player.uid, turn.now);
    if (!isNewOrder) return;
    Json award = goods["award"];
    addAward(award, goods["exfirstcharge_award"]);  // `goodsFor` removes this after the first purchase
    give(turn, award);
    // Top-ups have no daily limit, so the number for today is not counted.
    ++turn.player.boughtEver[countKeyOf(topUps, key)];
    // The first payment ever, no matter for which goods, also brings a mail with a gift.
    if (turn.player.isFirstCharge) {
        turn.player.isFirstCharge = false;
        sendMail(turn, "first_charge");
    }
}

void sellForTokens(Turn& turn, const Json& goods, int& purse, const char* priceMember) {
    require(goods.isObject(), "This is not sold here.");
    pay(purse, goods[priceMember].integer(), "tokens");
    give(turn, goods["award"]);
    turn.data.set("awards", goods["award"]);
}

}  // namespace

void showShop(Turn& turn) {
    addCatalogue(turn, turn.data);
}

void buyFromShop(Turn& turn) {
    const std::string &list = turn.text("shop_type"), &key = turn.text("index");
    if (list == topUps) {
        topUp(turn, key);
    } else {
        buyForDiamonds(turn, list, key);
    }
    addCatalogue(turn, turn.data.member("new_inf"));
}

void buyFromCity(Turn& turn) {
    const std::string& city = turn.text("city_id");
    require(turn.player.isConquered(city), "This city is not yours yet.");
    sellForTokens(turn, turn.tables["reputationshop_config"][city][turn.text("index")],
                  turn.player.cities[city].jeton, "cost_city_jeton");
}

void buyFromWar(Turn& turn) {
    sellForTokens(turn, turn.tables["invadeshop_config"][turn.text("index")], turn.player.invade_jeton,
                  "cost_invade_jeton");
}
