#include "Platform/ThirdSdkMgr.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Platform/ChannelSdk.h"
#include "Platform/DataAnalysis.h"
#include "Platform/PlatformTools.h"
#include "engine/base/NotificationCenter.h"

namespace {

// Tells the game server of a payment, when one for diamonds is open.
void reportPayment(const std::string& order) {
    auto* game = CGameData::getInstance();
    bool isOpen = game->payKind == "diamond" && game->payGoodsIndex >= 0 &&
                  static_cast<size_t>(game->payGoodsIndex) < game->rechargeGoods.size();
    if (!isOpen) return;
    std::string goodsId = game->rechargeGoods[static_cast<size_t>(game->payGoodsIndex)].goodsId;
    DataAnalysis::getInstance()->PaySuccess("");
    RequestData::getInstance()->send_storeShopping("diamond", goodsId, PlatformTools::getInstance()->platform,
                                                   order);
}

}  // namespace

ThirdSdkMgr* ThirdSdkMgr::getInstance() {
    static auto* manager = new ThirdSdkMgr;
    return manager;
}

int ThirdSdkMgr::sdkPay(PaySdkData order) {
    return Sdk_Android::Pay(order) ? 0 : -1;
}

void ThirdSdkMgr::LoginSuccess(const std::string& token, const std::string& openid) {
    PlatformTools::getInstance()->token = token;
    PlatformTools::getInstance()->openid = openid;
    post("LoginSuccess");
}

void ThirdSdkMgr::PayBack(const std::string& result, const std::string&, const std::string& order) {
    if (result == "success") {
        reportPayment(order);
    } else {
        post("CMD_ShopFail");
    }
    CGameData::getInstance()->payKind = "";
    CGameData::getInstance()->payGoodsIndex = -1;
}
