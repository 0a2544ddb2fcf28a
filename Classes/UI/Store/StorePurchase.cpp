// Buying: with diamonds at the server, with money through the phone's store first.
#include <algorithm>
#include <ctime>
#include <utility>

#include "NetWork/KeptRequests.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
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

constexpr float patience = 20;  // seconds in which the game runs: none pass while the phone's store covers it

// No two are alike, whatever the phone's clock says: an order is reported, and paid, once.
std::string newOrder() {
    static long last = 0;
    last = std::max<long>(std::time(nullptr), last + 1);
    return format("%s+%ld", GuestKey::alias(CGameData::getInstance()->myMaster->uid), last);
}

}  // namespace

void StoreInterface::ChargeCallback(Ref* buyButton) {
    playClick();
    const int index = static_cast<Node*>(buyButton)->getTag();
    if (index >= numberOfCellsInTableView(nullptr)) return showGoods();  // a reply has shortened the list
    const auto* game = CGameData::getInstance();
    switch (tabs.chosen()) {
        case Diamonds: return pay(index);
        case Packs: return buy("item", game->cardPackages[static_cast<size_t>(index)]);
        case Bargains: return buy("package", game->valuePackages[static_cast<size_t>(index)]);
        default: break;
    }
}

void StoreInterface::buy(const char* kind, const SuperValuePackage& pack) {
    // What is sold out needs no diamonds: the server says so.
    const bool isGone = (pack.dailyLimitCnt > 0 && pack.nowDailyLimitCnt <= 0) ||
                        (pack.foreverLimitCnt > 0 && pack.nowForeverLimitCnt <= 0);
    if (!isGone && CGameData::getInstance()->myMaster->diamond < pack.costDiamond)
        return CreateTIPLayer(textOf("key615"));
    CGameData::getInstance()->boughtItems = pack.award;
    RequestData::getInstance()->send_storeShopping(kind, pack.goodsId, "", "");
}

// The screen stays covered until the phone's store has answered, or the player has waited long enough: then
// he is told of it wherever he is.
void StoreInterface::pay(int index) {
    auto* game = CGameData::getInstance();
    if (!game->openOrder.empty()) return tellOfOpenPayment();
    const RechargeGoods& goods = game->rechargeGoods[static_cast<size_t>(index)];
    if (ThirdSdkMgr::getInstance()->reportAgain("diamond", goods.goodsId)) return;
    PaySdkData order;
    order.setMoney(static_cast<float>(goods.costCNY));
    order.setshopId(goods.shopId);
    order.setOrder(newOrder());
    game->openOrder = order.order;
    // Before the phone's store covers the game, which may not live to hear its answer.
    const std::vector<Payment> before = KeptRequests::payments();
    std::vector<Payment> payments = before;
    payments.push_back({"diamond", goods.goodsId, order.order, game->myMaster->uid, goods.firstChargeAward});
    KeptRequests::keepPayments(std::move(payments));
    if (ThirdSdkMgr::getInstance()->sdkPay(order) < 0) {
        KeptRequests::keepPayments(before);
        game->openOrder.clear();
        return CreateTIPLayer(
            translated("Diamonds are not sold in this version. Tasks, events and the war bring some."));
    }
    if (game->openOrder.empty()) return;  // it has answered at once
    shopWaitingCreate();
    runAction(sequence(wait(patience), call([this, game, order = order.order] {
                           if (game->openOrder != order) return;
                           NetworkManager::getInstance()->liftOverlay();
                           tellOfOpenPayment();
                       })));
}

void StoreInterface::tellOfOpenPayment() {
    CreateTIPLayer(translated("The last payment is still under way."));
}

void StoreInterface::shopWaitingCreate() {
    NetworkManager::getInstance()->showOverlay(true);
}

void StoreInterface::shoppingCallback(Ref*) {
    showGoods();
    CreateTIPLayer(std::exchange(CGameData::getInstance()->boughtItems, {}), nullptr);
    NetworkManager::getInstance()->liftOverlay();
}

void StoreInterface::shoppingFailCallback(Ref*) {
    NetworkManager::getInstance()->liftOverlay();
}
