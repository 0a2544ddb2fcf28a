// The shop: diamonds for money, packs and bargains for diamonds.
#include <algorithm>
#include <sstream>

#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestKinds.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "engine/base/NotificationCenter.h"
#include "engine/io/KeyValueStore.h"

namespace {

std::vector<itemMap> awardOf(Json json) {
    return CGameData::getInstance()->GetAwardJsonToItemMap(json);
}

// What remains of a limit is the whole limit when nobody says otherwise; without a limit nothing does.
void readLimit(Json json, const std::string& name, int& limit, int& remaining) {
    if (!json.get(name, limit)) return;
    remaining = limit;
    json.get("now_" + name, remaining);
}

void readGoods(std::string_view id, Json json, SuperValuePackage& goods) {
    goods.goodsId = id;
    readLimit(json, "forever_limit_cnt", goods.foreverLimitCnt, goods.nowForeverLimitCnt);
    readLimit(json, "daily_limit_cnt", goods.dailyLimitCnt, goods.nowDailyLimitCnt);
    json.get("cost_diamond", goods.costDiamond);
    json.get("discount_rate", goods.discountRate);
    json.get("name", goods.name);
    json.get("icon", goods.icon);
    json.get("start_sale_time", goods.startSaleTime);
    json.get("end_sale_time", goods.endSaleTime);
    json.get("desc", goods.desc);
    goods.award = awardOf(json["award"]);
}

void readGoods(std::string_view id, Json json, CardPackage& goods) {
    readGoods(id, json, static_cast<SuperValuePackage&>(goods));
    json.get("icon_ani", goods.iconAni);
}

void readGoods(std::string_view id, Json json, RechargeGoods& goods) {
    goods.goodsId = id;
    json.get("cost_CNY", goods.costCNY);
    json.get("shopid", goods.shopId);
    json.get("icon", goods.icon);
    goods.award = awardOf(json["award"]);
    Json first = json["exfirstcharge_award"];
    goods.firstChargeDiamond = first["diamond"].number();
    goods.firstChargeAward = awardOf(first);
    goods.firstChargeAward.insert(goods.firstChargeAward.end(), goods.award.begin(), goods.award.end());
}

template <class Goods>
void readList(Json json, std::vector<Goods>& list) {
    if (!json.isObject()) return;
    list.clear();
    for (auto [id, one] : json.members()) {
        if (one.isObject()) readGoods(id, one, list.emplace_back());
    }
}

std::vector<RechargeGoods> sortShopByID(std::vector<RechargeGoods> goods) {
    std::stable_sort(goods.begin(), goods.end(), [](const RechargeGoods& a, const RechargeGoods& b) {
        return leadingNumber(a.goodsId) < leadingNumber(b.goodsId);
    });
    return goods;
}

void readCatalogue(Json json) {
    CGameData* game = CGameData::getInstance();
    readList(json["diamond"], game->rechargeGoods);
    game->rechargeGoods = sortShopByID(game->rechargeGoods);
    readList(json["item"], game->cardPackages);
    readList(json["package"], game->valuePackages);
}

// Reports of payments that the server has not answered, a line each. Between the phone's store and the server
// the line may be lost or the game closed, and the money is spent.
constexpr const char* paidOrders = "paidorders";

std::vector<std::string> unansweredOrders() {
    std::istringstream lines(KeyValueStore::getInstance()->getString(paidOrders));
    std::vector<std::string> orders;
    for (std::string line; std::getline(lines, line);) orders.push_back(line);
    return orders;
}

void keepOrders(const std::vector<std::string>& orders) {
    std::string lines;
    for (const std::string& order : orders) lines += order + "\n";
    KeyValueStore::getInstance()->setString(paidOrders, lines);
}

}  // namespace

void RequestData::send_getStoreConfig() {
    send(RequestKind::ShowShop, fromPlayer());
}

void RequestData::pare_storeConfig(Json json) {
    readCatalogue(json);
    SceneManager::getInctanse()->RunScece(Stage::Store);
}

void RequestData::send_storeShopping(const std::string& shopType, const std::string& index,
                                     const std::string& payway, const std::string& orderid) {
    RequestText text;
    text.add("shop_type", shopType)
        .add("index", index)
        .add("payway", payway)
        .add("orderid", orderid)
        .player();
    if (!orderid.empty()) {
        auto orders = unansweredOrders();
        orders.push_back(written(text.document));
        keepOrders(orders);
    }
    send(RequestKind::Shopping, text);
}

// Beside whatever the player does meanwhile. Who is not answered now is so after the next login.
void RequestData::reportPaidOrders() {
    const std::string uid = '"' + CGameData::getInstance()->myMaster->uid + '"';
    for (const std::string& order : unansweredOrders()) {
        if (order.find(uid) == order.npos) continue;  // another player's
        setcurrentIF(RequestKind::Shopping);
        NetworkManager::getInstance()->createRequesData(order, false);
        NetworkManager::getInstance()->RequestUrlAddress(requestRow(RequestKind::Shopping)->path, false);
    }
}

void RequestData::pare_storeShoppingCallBack(Json json) {
    if (const SentRequest* answered = NetworkManager::getInstance()->answered()) {
        auto orders = unansweredOrders();
        if (std::erase(orders, answered->text) > 0) keepOrders(orders);
    }
    readCatalogue(json["new_inf"]);
    post("cmd_ShopScessee");
}
