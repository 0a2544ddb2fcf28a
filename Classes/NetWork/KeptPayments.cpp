// Saves the latest payments with real money in the key-value store, each with its state.
#include "NetWork/KeptPayments.h"

#include <algorithm>
#include <utility>

#include "NetWork/NetworkManager.h"
#include "NetWork/RequestText.h"
#include "Parse/Json.h"
#include "engine/io/KeyValueStore.h"

namespace {

// Payments that are already saved on a device can only be found under this key, so changing it
// would lose them.
constexpr const char* storeKey = "keptpayments";
constexpr size_t mostPayments = 20;

// The text members of a saved payment. The other members are "state" and "award".
constexpr struct {
    // The key in the saved JSON. `readPayment` and `textOf` both loop over this table, so a new
    // text member needs just one more entry, but a renamed key no longer matches the payments
    // saved before.
    const char* name;
    std::string Payment::* member;
} texts[] = {{"kind", &Payment::payKind},
             {"goods", &Payment::payGoodsIndex},
             {"order", &Payment::order},
             {"uid", &Payment::uid},
             {"receipt", &Payment::storeOrder}};

Payment readPayment(Json json) {
    Payment payment;
    for (const auto& [name, member] : texts) payment.*member = json[name].text();
    payment.state = static_cast<Payment::State>(json["state"].number());
    for (Json item : json["award"].items())
        payment.award.push_back({item["name"].text(), item["count"].number(), item["kind"].text()});
    return payment;
}

RequestText textOf(const Payment& payment) {
    std::vector<RequestText> award;
    for (const itemMap& item : payment.award)
        award.emplace_back().add("name", item.name).add("count", item.count).add("kind", item.kind);
    RequestText text;
    for (const auto& [name, member] : texts) text.add(name, payment.*member);
    text.add("state", static_cast<int>(payment.state)).addList("award", award);
    return text;
}

// Deletes the oldest payments if there are too many, but never one whose goods the player still has to
// receive.
void dropOldest(std::vector<Payment>& payments) {
    // With 22 payments of which the first awaits its goods, this erases the second and then the
    // third, and stops at 20.
    while (payments.size() > mostPayments) {
        const auto oldest = std::ranges::find_if(
            payments, [](const Payment& payment) { return payment.state != Payment::AwaitsGoods; });
        // All the remaining payments await their goods, so the list stays longer than the limit.
        if (oldest == payments.end()) return;
        payments.erase(oldest);
    }
}

}  // namespace

std::vector<Payment> KeptPayments::all() {
    // Before the first `save`, the default "[]" yields an empty list.
    const JsonDocument list(storeKey, KeyValueStore::getInstance()->getString(storeKey, "[]"));
    std::vector<Payment> payments;
    for (Json json : list.root().items()) payments.push_back(readPayment(json));
    return payments;
}

// Replaces the whole saved list, so pass a list that was just read with `all`. Payments added
// since then would be lost.
void KeptPayments::save(std::vector<Payment> payments) {
    dropOldest(payments);
    std::vector<RequestText> list;
    for (const Payment& payment : payments) list.push_back(textOf(payment));
    KeyValueStore::getInstance()->setString(storeKey, listText(list));
}

void KeptPayments::add(Payment payment) {
    std::vector<Payment> payments = all();
    payments.push_back(std::move(payment));
    save(std::move(payments));
}

// The result points into `payments`, so it must not be used after that vector has been moved or
// resized.
Payment* KeptPayments::find(std::vector<Payment>& payments, const std::string& order) {
    const auto found =
        std::ranges::find_if(payments, [&](const Payment& payment) { return payment.hasOrder(order); });
    return found == payments.end() ? nullptr : &*found;
}

std::vector<itemMap> KeptPayments::settle(const SentRequest& purchase, Payment::State result) {
    std::vector<Payment> payments = all();
    Payment* payment = find(payments, orderOf(purchase));
    if (!payment) return {};
    payment->state = result;
    // Copied before `save`, which takes over the vector and may drop this payment, now that it no
    // longer awaits its goods.
    std::vector<itemMap> award = payment->award;
    save(std::move(payments));
    return award;
}

std::string orderOf(const SentRequest& purchase) {
    return JsonDocument("purchase", purchase.text)["orderid"].text();
}
