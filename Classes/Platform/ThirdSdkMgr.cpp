// Payments with real money. `PayBack` receives the result from the phone's app store, finds the saved payment
// to which it belongs, and reports successful payments to the game server, which grants the goods.
//
// A payment has an order number from the game. The app store may send another one or none at all. Until the
// result arrives, `openOrder` is the game's number for the current payment.
#include "Platform/ThirdSdkMgr.h"

#include <algorithm>
#include <ranges>
#include <vector>

#include "NetWork/KeptPayments.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/ChannelSdk.h"
#include "Platform/DataAnalysis.h"
#include "Platform/PlatformTools.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"

namespace {

// Returns the latest payment that the app store has not confirmed, or null. Includes other players' payments,
// because a store can reply late, and failed payments, because these can still go through.
Payment* lastUnpaid(std::vector<Payment>& payments) {
    for (Payment& payment : payments | std::views::reverse) {
        if (!payment.isPaid()) return &payment;
    }
    return nullptr;
}

// Returns the payment to which a result belongs, or null. `order` is the number that the app store has sent.
Payment* findPayment(std::vector<Payment>& payments, const std::string& order, bool hasSucceeded) {
    if (Payment* known = KeptPayments::find(payments, order)) return known;

    Payment* current = KeptPayments::find(payments, CGameData::getInstance()->openOrder);
    // If the game has been restarted during the payment, `openOrder` is empty.
    if (hasSucceeded) return current ? current : lastUnpaid(payments);

    // Ignore a failure with an unknown number, because the current payment may still succeed. The shop stops
    // waiting for it after some time.
    return order.empty() ? current : nullptr;
}

void recordResult(Payment& payment, bool hasSucceeded, const std::string& order) {
    payment.state = hasSucceeded ? Payment::AwaitsGoods : Payment::Failed;
    const bool hasStoreNumber = !order.empty() && order != payment.order;
    if (hasSucceeded && hasStoreNumber) payment.storeOrder = order;
}

// True if the current player has paid, but the game server has not granted the goods yet.
bool isDue(const Payment& payment) {
    const std::string& uid = CGameData::getInstance()->myMaster->uid;
    return payment.state == Payment::AwaitsGoods && payment.uid == uid;
}

// The payment counts as reported until the next login, even if this request fails. After the login,
// `reportPayments` tries again.
void report(const Payment& payment) {
    CGameData::getInstance()->reportedOrders.push_back(payment.order);
    RequestData::getInstance()->send_storeShopping(payment.payKind, payment.payGoodsIndex,
                                                   PlatformTools::getInstance()->platform,
                                                   payment.orderForServer());
}

}  // namespace

ThirdSdkMgr* ThirdSdkMgr::getInstance() {
    static auto* manager = new ThirdSdkMgr;
    return manager;
}

// --- The login

void ThirdSdkMgr::LoginSuccess(const std::string& token, const std::string& openid) {
    PlatformTools::getInstance()->token = token;
    PlatformTools::getInstance()->openid = openid;
    post("LoginSuccess");
}

// --- Payments

bool ThirdSdkMgr::canPay() {
    return Sdk_Android::canPay();
}

int ThirdSdkMgr::sdkPay(PaySdkData order) {
    return Sdk_Android::Pay(order) ? 0 : -1;
}

void ThirdSdkMgr::PayBack(const std::string& result, const std::string& /*channel*/,
                          const std::string& order) {
    const bool hasSucceeded = result == "success";
    std::vector<Payment> payments = KeptPayments::all();
    Payment* payment = findPayment(payments, order, hasSucceeded);
    if (!payment) return log("ignored the result of an unknown payment");
    if (payment->isPaid()) return log("ignored another result of a completed payment");

    auto* game = CGameData::getInstance();
    const bool isShopWaiting = game->openOrder == payment->order;
    if (isShopWaiting) game->openOrder.clear();
    recordResult(*payment, hasSucceeded, order);
    KeptPayments::save(payments);

    if (hasSucceeded) {
        DataAnalysis::getInstance()->PaySuccess(/*order=*/"");
        reportPayments();
    } else if (isShopWaiting) {
        post("CMD_ShopFail");
    }
}

void ThirdSdkMgr::reportPayments() {
    if (!RequestData::getInstance()->isLoaded) return;  // the hub calls this again after the loading
    const auto& reported = CGameData::getInstance()->reportedOrders;
    for (const Payment& payment : KeptPayments::all()) {
        const bool isReported = std::ranges::count(reported, payment.order) > 0;
        if (isDue(payment) && !isReported) report(payment);
    }
}

// The shop calls this before a purchase. If the player has already paid for these goods without receiving
// them, reports that payment again and returns true, so that they do not pay twice. Reports only one payment,
// because the player buys one thing at a time.
bool ThirdSdkMgr::reportAgain(const std::string& kind, const std::string& goods) {
    const std::vector<Payment> payments = KeptPayments::all();
    const auto due = std::ranges::find_if(payments, [&](const Payment& payment) {
        return isDue(payment) && payment.payKind == kind && payment.payGoodsIndex == goods;
    });
    if (due == payments.end()) return false;
    report(*due);
    return true;
}
