#include "wire/Faults.h"

#include <algorithm>

namespace {

constexpr const char* kinds[] = {"late", "refuse", "lose", "cut", "text", "error", "merge", "twice"};

std::string errorText(const Json& order) {
    return Json::object({{"error_code", order["code"]}, {"error_msg", order["msg"]}}).write();
}

std::string merged(const std::string& text, const Json& patch) {
    Json reply = Json::parse(text);
    reply.merge(patch);
    return reply.write();
}

}  // namespace

bool Faults::add(const Json& order) {
    if (!order["on"].isText() || std::ranges::count(kinds, order["do"].text()) == 0) return false;
    orders.push_back(order);
    if (!order.has("times")) orders.back().set("times", 1);
    return true;
}

Json Faults::take(const std::string& on) {
    const auto next = std::ranges::find_if(
        orders, [&](const Json& order) { return order["on"].text() == on || order["on"].text() == "*"; });
    if (next == orders.end()) return {};
    const int skip = (*next)["skip"].integer(), times = (*next)["times"].integer();
    if (skip > 0) {
        next->set("skip", skip - 1);
        return {};
    }
    const Json order = *next;
    next->set("times", times - 1);
    if (times <= 1) orders.erase(next);
    return order;
}

Delivery Faults::apply(const Json& order, const std::function<std::string()>& makeText) {
    const std::string& kind = order["do"].text();
    Delivery delivery;
    if (kind == "refuse") {
        delivery.isClosed = true;
        return delivery;
    }
    delivery.text = kind == "error" ? errorText(order) : makeText();
    if (kind == "late") delivery.delay = order["seconds"].number();
    if (kind == "lose") delivery.isClosed = delivery.isDropped = true;
    if (kind == "cut") delivery.bytes = static_cast<std::size_t>(std::max(0, order["bytes"].integer()));
    if (kind == "text") delivery.text = order["text"].text();
    if (kind == "merge") delivery.text = merged(delivery.text, order["patch"]);
    if (kind == "twice") delivery.times = 2;
    return delivery;
}
