/*
 * Hooks into JavaStandIn twice: one function tells whether "Pay" exists, the other answers a "Pay"
 * call with a delayed PayBack that carries the chosen result and the order number.
 */
#include "host/Payment.h"

#include "Platform/ThirdSdkMgr.h"
#include "engine/java/JavaMethod.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

using namespace engine;

namespace {

constexpr float paymentSeconds = 1;

bool isPayment(const JavaCall& call) {
    return call.name == "Pay";
}

// The order number, which is the second argument of "Pay".
std::string orderOf(const JavaCall& call) {
    const auto* order = call.values.size() > 1 ? std::get_if<std::string>(&call.values[1]) : nullptr;
    return order ? *order : "";
}

void reportLater(const std::string& result, const std::string& order) {
    // Captures copies, because the lambda runs after this function has returned.
    const auto report = [result, order] { ThirdSdkMgr::getInstance()->PayBack(result, "", order); };
    Director::getInstance()->getRunningScene()->callAfter(paymentSeconds, report);
}

}  // namespace

void usePayment(const std::string& result) {
    // With an empty result, only "Pay" counts as missing; other methods still exist.
    JavaStandIn::setMethodExists(
        [canPay = !result.empty()](const JavaCall& call) { return canPay || !isPayment(call); });
    JavaStandIn::setListener([result](const JavaCall& call) {
        if (isPayment(call)) reportLater(result, orderOf(call));
    });
}
