// Purchases in the shop. Packs cost diamonds, and the game server sells them (`buy`). Diamonds cost money,
// and the phone's app store sells them (`pay`). `ThirdSdkMgr` then reports the payment to the game server,
// which grants the diamonds.

#include <algorithm>
#include <ctime>
#include <utility>

#include "NetWork/KeptPayments.h"
#include "NetWork/RequestData.h"
#include "NetWork/WaittingLayer.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/ThirdSdkMgr.h"
#include "SystemManager.h"
#include "Tools/GuestKey.h"
#include "UI/ScreenTools.h"
#include "UI/Store/StoreInterface.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"

namespace {

// The maximum time for which an open payment blocks the screen. It does not run while the app store covers
// the game.
constexpr float paymentSeconds = 20;

// Returns an order number that is unique while the game runs, even if the phone's clock is set back. It
// contains an alias instead of the player's secret uid, because the app store sees it.
std::string newOrder() {
    static long lastTime = 0;
    lastTime = std::max<long>(std::time(nullptr), lastTime + 1);
    return format("%s+%ld", GuestKey::alias(CGameData::getInstance()->myMaster->uid), lastTime);
}

PaySdkData newPurchase(const RechargeGoods& goods) {
    PaySdkData purchase;
    purchase.setMoney(static_cast<float>(goods.costCNY));
    purchase.setshopId(goods.shopId);
    purchase.setOrder(newOrder());
    return purchase;
}

void savePayment(const RechargeGoods& goods, const std::string& order) {
    KeptPayments::add({.payKind = "diamond",
                       .payGoodsIndex = goods.goodsId,
                       .order = order,
                       .uid = CGameData::getInstance()->myMaster->uid,
                       .award = goods.firstChargeAward});
}

bool isSoldOut(const SuperValuePackage& pack) {
    return (pack.dailyLimitCnt > 0 && pack.nowDailyLimitCnt <= 0) ||
           (pack.foreverLimitCnt > 0 && pack.nowForeverLimitCnt <= 0);
}

}  // namespace

void StoreInterface::ChargeCallback(Ref* buyButton) {
    playClick();
    const int index = static_cast<Node*>(buyButton)->getTag();
    if (index >= numberOfCellsInTableView(nullptr)) return showGoods();  // a reply has shortened the list
    const auto* game = CGameData::getInstance();
    switch (chosenTab()) {
        case Diamonds: return pay(index);
        case Packs: return buy("item", game->cardPackages[static_cast<size_t>(index)]);
        case Bargains: return buy("package", game->valuePackages[static_cast<size_t>(index)]);
        case ComingSoon: break;  // has no goods
    }
}

void StoreInterface::buy(const char* kind, const SuperValuePackage& pack) {
    auto* game = CGameData::getInstance();
    // If the pack is sold out, send the request anyway, because the server's reply says so.
    if (!isSoldOut(pack) && game->myMaster->diamond < pack.costDiamond)
        return CreateTIPLayer(textOf("key615"));  // "You need more diamonds."

    game->boughtItems = pack.award;  // for `shoppingCallback`
    RequestData::getInstance()->send_storeShopping(kind, pack.goodsId, "", "");
}

// Opens the phone's app store. `ThirdSdkMgr` receives the result and clears `openOrder`. Until then, the
// player cannot pay again.
void StoreInterface::pay(int index) {
    auto* game = CGameData::getInstance();
    if (!game->openOrder.empty()) return showPaymentIsOpen();
    const RechargeGoods& goods = game->rechargeGoods[static_cast<size_t>(index)];
    // If the player has already paid for these diamonds but not received them, report that payment again
    // instead of starting a new one. The reply delivers the diamonds.
    const bool isAlreadyPaid = ThirdSdkMgr::getInstance()->reportAgain("diamond", goods.goodsId);
    if (isAlreadyPaid) return;

    if (!ThirdSdkMgr::canPay()) {
        return CreateTIPLayer(
            translated("Diamonds are not sold in this version. Tasks, events and the war bring some."));
    }

    const PaySdkData purchase = newPurchase(goods);
    game->openOrder = purchase.order;
    // Save the payment first, because the phone may end the game while the app store is open.
    savePayment(goods, purchase.order);
    ThirdSdkMgr::getInstance()->sdkPay(purchase);
    const bool hasResult = game->openOrder.empty();  // the app store replied before `sdkPay` returned
    if (!hasResult) coverDuringPayment(purchase.order);
}

// Covers the screen until the result arrives, but at most for `paymentSeconds`. A result that arrives later
// is shown on whatever screen the player has reached by then.
void StoreInterface::coverDuringPayment(const std::string& order) {
    shopWaitingCreate();
    auto stopWaiting = [this, order] {
        const bool isStillOpen = CGameData::getInstance()->openOrder == order;
        if (!isStillOpen) return;  // the result has already removed the overlay
        WaittingLayer::removeOverlay();
        showPaymentIsOpen();
    };
    callAfter(paymentSeconds, stopWaiting);
}

// Tells the player that the app store has not finished the last payment.
void StoreInterface::showPaymentIsOpen() {
    CreateTIPLayer(translated("The last payment is still under way."));
}

void StoreInterface::shopWaitingCreate() {
    WaittingLayer::showOverlay();
}

// Runs when the game server has granted a pack, or diamonds that the player has paid for. `boughtItems`
// contains what the player gets.
void StoreInterface::shoppingCallback(Ref*) {
    showGoods();
    const std::vector<itemMap> bought = std::exchange(CGameData::getInstance()->boughtItems, {});
    CreateTIPLayer(bought, nullptr);
    WaittingLayer::removeOverlay();
}

// Runs when the app store has cancelled or refused the payment.
void StoreInterface::shoppingFailCallback(Ref*) {
    WaittingLayer::removeOverlay();
}
