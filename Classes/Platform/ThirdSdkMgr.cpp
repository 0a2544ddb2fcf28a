#include "Platform/ThirdSdkMgr.h"

#include <algorithm>
#include <ranges>
#include <utility>
#include <vector>

#include "NetWork/KeptRequests.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/ChannelSdk.h"
#include "Platform/DataAnalysis.h"
#include "Platform/PlatformTools.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"

namespace {

// Finds the payment to which a result from the phone's store belongs. If the store sends an order number that
// the game does not know, a successful payment belongs to the last one that was started, even if the game has
// been restarted.
Payment* findPayment(std::vector<Payment>& payments, const std::string& order, bool isPaid) {
    const std::string& open = CGameData::getInstance()->openOrder;
    const auto withNumber = [&](const std::string& name) -> Payment* {
        const auto found =
            std::ranges::find_if(payments, [&](const Payment& one) { return one.isCalled(name); });
        return found == payments.end() ? nullptr : &*found;
    };
    if (Payment* known = withNumber(order.empty() ? open : order)) return known;
    if (!isPaid) return nullptr;
    if (Payment* current = withNumber(open)) return current;
    for (Payment& one : payments | std::views::reverse) {
        if (one.state < Payment::Paid) return &one;
    }
    return nullptr;
}

void report(const Payment& payment) {
    CGameData::getInstance()->reportedOrders.push_back(payment.order);
    DataAnalysis::getInstance()->PaySuccess("");
    RequestData::getInstance()->send_storeShopping(payment.payKind, payment.payGoodsIndex,
                                                   PlatformTools::getInstance()->platform, payment.name());
}

}  // namespace

ThirdSdkMgr* ThirdSdkMgr::getInstance() {
    static auto* manager = new ThirdSdkMgr;
    return manager;
}

bool ThirdSdkMgr::canPay() {
    return Sdk_Android::canPay();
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
    auto* game = CGameData::getInstance();
    const bool isPaid = result == "success";
    std::vector<Payment> payments = KeptRequests::payments();
    Payment* payment = findPayment(payments, order, isPaid);
    if (!payment || payment->state >= Payment::Paid)
        return log("ignored the result of an unknown or completed payment");
    const bool isOpen = game->openOrder == payment->order;
    if (isOpen) game->openOrder.clear();
    payment->state = isPaid ? Payment::Paid : Payment::Failed;
    if (isPaid && !order.empty() && order != payment->order) payment->receipt = order;
    KeptRequests::keepPayments(std::move(payments));
    if (isPaid) {
        reportPayments();
    } else if (isOpen) {
        post("CMD_ShopFail");
    }
}

void ThirdSdkMgr::reportPayments() {
    if (!RequestData::getInstance()->isLoaded) return;
    const std::string& uid = CGameData::getInstance()->myMaster->uid;
    const auto& reported = CGameData::getInstance()->reportedOrders;
    for (const Payment& one : KeptRequests::payments()) {
        const bool isDue = one.state == Payment::Paid && one.uid == uid;
        if (isDue && std::ranges::count(reported, one.order) == 0) report(one);
    }
}

bool ThirdSdkMgr::reportAgain(const std::string& kind, const std::string& goods) {
    const std::string& uid = CGameData::getInstance()->myMaster->uid;
    const std::vector<Payment> payments = KeptRequests::payments();
    const auto due = std::ranges::find_if(payments, [&](const Payment& one) {
        return one.state == Payment::Paid && one.uid == uid && one.payKind == kind &&
               one.payGoodsIndex == goods;
    });
    if (due == payments.end()) return false;
    report(*due);
    return true;
}
