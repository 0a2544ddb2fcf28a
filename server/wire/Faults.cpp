#include "wire/Faults.h"

#include <algorithm>

namespace {

constexpr const char* kinds[] = {"late", "refuse", "lose", "cut", "text", "error", "merge", "twice"};

std::string errorText(const Json& fault) {
    return Json::object({{"error_code", fault["code"]}, {"error_msg", fault["msg"]}}).write();
}

std::string merged(const std::string& text, const Json& patch) {
    Json reply = Json::parse(text);
    reply.merge(patch);
    return reply.write();
}

}  // namespace

bool Faults::add(const Json& fault) {
    if (!fault["on"].isText() || std::ranges::count(kinds, fault["do"].text()) == 0) return false;
    Json entry = fault;
    if (!entry.has("times")) entry.set("times", 1);
    waiting.push_back(std::move(entry));
    return true;
}

Json Faults::take(const std::string& on) {
    const auto next = std::ranges::find_if(
        waiting, [&](const Json& fault) { return fault["on"].text() == on || fault["on"].text() == "*"; });
    if (next == waiting.end()) return {};
    if (const int skip = (*next)["skip"].integer(); skip > 0) {
        next->set("skip", skip - 1);
        return {};
    }
    const Json fault = *next;
    next->set("times", fault["times"].integer() - 1);
    if ((*next)["times"].integer() <= 0) waiting.erase(next);
    return fault;
}

Delivery Faults::apply(const Json& fault, const std::function<std::string()>& reply) {
    const std::string& kind = fault["do"].text();
    Delivery delivery;
    if (kind == "refuse") {
        delivery.isClosed = true;
        return delivery;
    }
    delivery.text = kind == "error" ? errorText(fault) : reply();
    if (kind == "late") delivery.delay = fault["seconds"].number();
    if (kind == "lose") delivery.isClosed = delivery.isDropped = true;
    if (kind == "cut") delivery.bytes = static_cast<std::size_t>(std::max(0, fault["bytes"].integer()));
    if (kind == "text") delivery.text = fault["text"].text();
    if (kind == "merge") delivery.text = merged(delivery.text, fault["patch"]);
    if (kind == "twice") delivery.times = 2;
    return delivery;
}
