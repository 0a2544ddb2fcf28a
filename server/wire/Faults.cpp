// Faults that a test causes in replies and frames. This one delays the second and the third reply to a
// request by four seconds:
//     {"on": "api/mail/info", "do": "late", "seconds": 4, "skip": 1, "times": 2}
#include "wire/Faults.h"

#include <algorithm>
#include <utility>

namespace {

// A kind of fault. The member "do" of a fault contains its name.
struct Kind {
    std::string_view name;
    bool allowsRequest;  // if false, the server does not handle the request
    void (*change)(Delivery& delivery, const Json& fault);
};

constexpr bool isHandled = true, isIgnored = false;  // the values of `allowsRequest`

void replaceByError(Delivery& delivery, const Json& fault) {
    delivery.text = Json::object({{"error_code", fault["code"]}, {"error_msg", fault["msg"]}}).write();
}

void mergePatch(Delivery& delivery, const Json& fault) {
    Json reply = Json::parse(delivery.text);
    reply.merge(fault["patch"]);
    delivery.text = reply.write();
}

void cutText(Delivery& delivery, const Json& fault) {
    delivery.maxBytes = static_cast<std::size_t>(std::max(0, fault["bytes"].integer()));
}

constexpr Kind kinds[] = {
    {"refuse", isIgnored, [](Delivery& delivery, const Json&) { delivery.isClosed = true; }},
    {"error", isIgnored, replaceByError},
    {"lose", isHandled,
     [](Delivery& delivery, const Json&) { delivery.isClosed = delivery.isDropped = true; }},
    {"late", isHandled,
     [](Delivery& delivery, const Json& fault) { delivery.delay = fault["seconds"].number(); }},
    {"text", isHandled, [](Delivery& delivery, const Json& fault) { delivery.text = fault["text"].text(); }},
    {"twice", isHandled, [](Delivery& delivery, const Json&) { delivery.isRepeated = true; }},
    {"cut", isHandled, cutText},
    {"merge", isHandled, mergePatch},
};

// Returns null if there is no such kind.
const Kind* kindOf(const Json& fault) {
    const auto found = std::ranges::find(kinds, fault["do"].text(), &Kind::name);
    return found == std::end(kinds) ? nullptr : found;
}

}  // namespace

bool Faults::add(const Json& fault) {
    if (!fault["on"].isText() || !kindOf(fault)) return false;
    faults.push_back(fault);
    if (!fault.has("times")) faults.back().set("times", 1);
    return true;
}

Json Faults::take(const std::string& on) {
    const auto next = std::ranges::find_if(
        faults, [&](const Json& fault) { return fault["on"].text() == on || fault["on"].text() == "*"; });
    if (next == faults.end()) return {};
    const int skip = (*next)["skip"].integer(), times = (*next)["times"].integer();
    if (skip > 0) {
        next->set("skip", skip - 1);
        return {};  // later faults for the same request wait until this one is done
    }
    const Json fault = *next;
    next->set("times", times - 1);
    if (times <= 1) faults.erase(next);
    return fault;
}

bool Faults::allowsRequest(const Json& fault) {
    const Kind* kind = kindOf(fault);
    return !kind || kind->allowsRequest;
}

Delivery Faults::apply(const Json& fault, std::string text) {
    Delivery delivery{.text = std::move(text)};
    if (const Kind* kind = kindOf(fault)) kind->change(delivery, fault);
    return delivery;
}
