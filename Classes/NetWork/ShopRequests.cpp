// Requests for the shop. It sells diamonds for real money, and it sells card packs and special offers for
// diamonds.
#include <algorithm>
#include <utility>

#include "NetWork/KeptPayments.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "SceneManager.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/base/NotificationCenter.h"

namespace {

// --- The catalogue

std::vector<itemMap> awardOf(Json json) {
    return CGameData::getInstance()->GetAwardJsonToItemMap(json);
}

// If the reply contains a limit but no number of remaining purchases, the player can still buy up to the full
// limit.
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
    SuperValuePackage& commonPart = goods;
    readGoods(id, json, commonPart);
    json.get("icon_ani", goods.iconAni);
}

void readGoods(std::string_view id, Json json, RechargeGoods& goods) {
    goods.goodsId = id;
    json.get("cost_CNY", goods.costCNY);
    json.get("shopid", goods.shopId);
    json.get("icon", goods.icon);
    goods.award = awardOf(json["award"]);
    const Json bonus = json["exfirstcharge_award"];
    goods.firstChargeDiamond = bonus["diamond"].number();
    // The first payment brings this bonus in addition to the usual award.
    goods.firstChargeAward = awardOf(bonus);
    goods.firstChargeAward.insert(goods.firstChargeAward.end(), goods.award.begin(), goods.award.end());
}

// A reply contains either the whole list or nothing.
template <class Goods>
void readList(Json json, std::vector<Goods>& list) {
    if (!json.isObject()) return;
    list.clear();
    for (auto [id, one] : json.members()) {
        if (one.isObject()) readGoods(id, one, list.emplace_back());
    }
}

void readCatalogue(Json json) {
    CGameData* game = CGameData::getInstance();
    readList(json["diamond"], game->rechargeGoods);
    std::ranges::stable_sort(game->rechargeGoods, {},
                             [](const RechargeGoods& goods) { return leadingNumber(goods.goodsId); });
    readList(json["item"], game->cardPackages);
    readList(json["package"], game->valuePackages);  // special offers
}

}  // namespace

// --- Requests

void RequestData::send_getStoreConfig() {
    send(RequestKind::ShowShop, fromPlayer());
}

void RequestData::pare_storeConfig(Json json) {
    readCatalogue(json);
    SceneManager::getInctanse()->RunScece(Stage::Store);
}

void RequestData::send_storeShopping(const std::string& shopType, const std::string& index,
                                     const std::string& payway, const std::string& orderid) {
    send(RequestKind::Shopping, RequestText()
                                    .add("shop_type", shopType)
                                    .add("index", index)
                                    .add("payway", payway)
                                    .add("orderid", orderid)
                                    .addPlayer());
}

// Runs when the server has granted the goods. If the player has paid with diamonds, the shop has already
// filled `boughtItems`. If they have paid with real money, the goods are saved with the payment.
void RequestData::pare_storeShoppingCallBack(Json json) {
    auto* game = CGameData::getInstance();
    if (const SentRequest* purchase = NetworkManager::getInstance()->answered()) {
        const std::vector<itemMap> paidGoods = KeptPayments::settle(*purchase, Payment::Granted);
        if (!paidGoods.empty()) game->boughtItems = paidGoods;
    }
    readCatalogue(json["new_inf"]);

    post("cmd_ShopScessee");  // if the shop is open, it shows `boughtItems` and clears the list
    const bool isShopClosed = !game->boughtItems.empty();
    if (!isShopClosed) return;
    // The goods are shown like a login award.
    LoginAward& award = game->loginAwards.emplace_back();
    award.title = textOf("key567");  // "Rewards"
    award.award = std::exchange(game->boughtItems, {});
}
