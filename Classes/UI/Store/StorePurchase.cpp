// Buying: with diamonds at the server, with money through the phone's store first.
#include <ctime>

#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "NetWork/WaittingLayer.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/ThirdSdkMgr.h"
#include "SystemManager.h"
#include "UI/ScreenTools.h"
#include "UI/Store/StoreInterface.h"
#include "engine/base/Format.h"

namespace {

constexpr int nothingPaid = -1;

void forgetPayment() {
    CGameData::getInstance()->payKind = "";
    CGameData::getInstance()->payGoodsIndex = nothingPaid;
}

}  // namespace

void StoreInterface::ChargeCallback(Ref* buyButton) {
    playClick();
    const int index = static_cast<Node*>(buyButton)->getTag();
    const auto* game = CGameData::getInstance();
    switch (tabs.chosen()) {
        case Diamonds: return pay(index);
        case Packs: return buy("item", game->cardPackages[static_cast<size_t>(index)]);
        case Bargains: return buy("package", game->valuePackages[static_cast<size_t>(index)]);
        default: break;
    }
}

void StoreInterface::buy(const char* kind, const SuperValuePackage& pack) {
    if (CGameData::getInstance()->myMaster->diamond < pack.costDiamond)
        return CreateTIPLayer(textOf("key615"));
    awaited = pack.award;
    RequestData::getInstance()->send_storeShopping(kind, pack.goodsId, "", "");
}

// The screen stays covered until the phone's store has answered.
void StoreInterface::pay(int index) {
    auto* game = CGameData::getInstance();
    if (game->payGoodsIndex != nothingPaid) return;
    const RechargeGoods goods = game->rechargeGoods[static_cast<size_t>(index)];
    awaited = goods.firstChargeAward;
    game->payKind = "diamond";
    game->payGoodsIndex = index;
    PaySdkData order;
    order.setMoney(static_cast<float>(goods.costCNY));
    order.setshopId(goods.shopId);
    order.setOrder(format("%s+%ld", game->myMaster->uid, static_cast<long>(std::time(nullptr))));
    if (ThirdSdkMgr::getInstance()->sdkPay(order) < 0) return forgetPayment();
    if (game->payGoodsIndex != nothingPaid) shopWaitingCreate();
}

void StoreInterface::shopWaitingCreate() {
    NetworkManager::getInstance()->showOverlay(true);
}

void StoreInterface::shoppingCallback(Ref*) {
    forgetPayment();
    showGoods();
    CreateTIPLayer(awaited, nullptr);
    NetworkManager::getInstance()->liftOverlay();
}

void StoreInterface::shoppingFailCallback(Ref*) {
    NetworkManager::getInstance()->liftOverlay();
}
