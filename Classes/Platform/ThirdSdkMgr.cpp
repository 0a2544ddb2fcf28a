// Matches the results from the phone's store to the payments that the game has saved, and reports the
// successful ones to the game server.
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

// Returns null if the number is empty or unknown.
Payment* withNumber(std::vector<Payment>& payments, const std::string& number) {
    const auto found =
        std::ranges::find_if(payments, [&](const Payment& one) { return one.hasNumber(number); });
    return found == payments.end() ? nullptr : &*found;
}

// Returns the payment to which a result from the phone's store belongs, or null.
//
// The store may send no number, or one that the game does not know. In that case, a successful payment
// belongs to the open one, or, if the game has been restarted since, to the last one that has not been paid.
Payment* findPayment(std::vector<Payment>& payments, const std::string& order, bool isPaid) {
    const std::string& open = CGameData::getInstance()->openOrder;
    const std::string& number = order.empty() ? open : order;
    if (Payment* known = withNumber(payments, number)) return known;
    if (!isPaid) return nullptr;
    if (Payment* current = withNumber(payments, open)) return current;
    // This payment may belong to another player on this phone, because the store can reply late. It may also
    // have failed before, because a failed payment can still become paid.
    for (Payment& one : payments | std::views::reverse) {
        if (!one.isPaid()) return &one;
    }
    return nullptr;
}

// True if the current player has paid, but the game server has not granted the goods yet. `Payment::isPaid`
// is also true after that.
bool isDue(const Payment& payment) {
    const std::string& uid = CGameData::getInstance()->myMaster->uid;
    return payment.state == Payment::Paid && payment.uid == uid;
}

void report(const Payment& payment) {
    CGameData::getInstance()->reportedOrders.push_back(payment.order);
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
    if (!payment || payment->isPaid()) return log("ignored the result of an unknown or completed payment");
    const bool isShopWaiting = game->openOrder == payment->order;
    if (isShopWaiting) game->openOrder.clear();
    payment->state = isPaid ? Payment::Paid : Payment::Failed;
    const bool hasOtherNumber = !order.empty() && order != payment->order;
    if (isPaid && hasOtherNumber) payment->receipt = order;  // the store's own number
    KeptRequests::keepPayments(std::move(payments));
    if (isPaid) {
        DataAnalysis::getInstance()->PaySuccess("");
        reportPayments();
    } else if (isShopWaiting) {
        post("CMD_ShopFail");
    }
}

void ThirdSdkMgr::reportPayments() {
    if (!RequestData::getInstance()->isLoaded) return;  // the loading screen calls this again at its end
    const auto& reported = CGameData::getInstance()->reportedOrders;
    for (const Payment& one : KeptRequests::payments()) {
        const bool isReported = std::ranges::count(reported, one.order) > 0;
        if (isDue(one) && !isReported) report(one);
    }
}

// The shop calls this before a purchase. If the player has already paid for these goods without receiving
// them, reports that payment again and returns true, so that they do not pay twice. Reports only one payment,
// because the player buys one thing at a time.
bool ThirdSdkMgr::reportAgain(const std::string& kind, const std::string& goods) {
    const std::vector<Payment> payments = KeptRequests::payments();
    const auto due = std::ranges::find_if(payments, [&](const Payment& one) {
        return isDue(one) && one.payKind == kind && one.payGoodsIndex == goods;
    });
    if (due == payments.end()) return false;
    report(*due);
    return true;
}
