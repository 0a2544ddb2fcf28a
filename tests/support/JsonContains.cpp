#include "JsonContains.h"

namespace {

bool containsMembers(const Json& actual, const Json& expected) {
    if (!actual.isObject()) return false;
    for (const auto& [name, value] : expected.members()) {
        // `actual[name]` is null if the member is missing, so an expected null matches a missing member.
        if (!contains(actual[name], value)) return false;
    }
    return true;
}

bool containsElements(const Json& actual, const Json& expected) {
    if (!actual.isList() || actual.size() != expected.size()) return false;
    for (std::size_t i = 0; i < expected.size(); ++i) {
        if (!contains(actual[i], expected[i])) return false;
    }
    return true;
}

}  // namespace

bool contains(const Json& actual, const Json& expected) {
    if (expected.isObject()) return containsMembers(actual, expected);
    if (expected.isList()) return containsElements(actual, expected);
    return actual == expected;
}
