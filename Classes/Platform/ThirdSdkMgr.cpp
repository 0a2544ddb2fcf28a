#include "Platform/ThirdSdkMgr.h"

#include <algorithm>
#include <vector>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/ChannelSdk.h"
#include "Platform/DataAnalysis.h"
#include "Platform/PlatformTools.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"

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

// A store that names no order means the one that it was asked for last.
void ThirdSdkMgr::PayBack(const std::string& result, const std::string&, const std::string& order) {
    auto* game = CGameData::getInstance();
    const std::string answered = order.empty() ? game->openOrder : order;
    const auto payment = std::ranges::find(game->payments, answered, &Payment::order);
    if (payment == game->payments.end()) return log("nobody waits for this payment");
    const bool isOpen = game->openOrder == answered;
    if (isOpen) game->openOrder.clear();
    if (result == "success") {
        payment->isPaid = true;
        reportPayments();
    } else {
        game->payments.erase(payment);
        if (isOpen) post("CMD_ShopFail");
    }
}

void ThirdSdkMgr::reportPayments() {
    auto* game = CGameData::getInstance();
    if (!RequestData::getInstance()->isLoaded) return;
    auto& reported = game->reportedOrders;
    for (const Payment& one : std::vector(game->payments)) {
        const bool isDue = one.isPaid && one.uid == game->myMaster->uid;
        if (!isDue || std::ranges::count(reported, one.order) > 0) continue;
        reported.push_back(one.order);
        DataAnalysis::getInstance()->PaySuccess("");
        RequestData::getInstance()->send_storeShopping(one.payKind, one.payGoodsIndex,
                                                       PlatformTools::getInstance()->platform, one.order);
    }
}
