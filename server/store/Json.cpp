// Reading and changing JSON values. JsonText.cpp converts them from and to text.
#include "store/Json.h"

#include <algorithm>
#include <limits>

namespace {

const Json nothing;

}  // namespace

bool Json::flag() const {
    const bool* flag = std::get_if<bool>(&value);
    return flag && *flag;
}

std::int64_t Json::int64() const {
    if (const auto* number = std::get_if<std::int64_t>(&value)) return *number;
    const auto* real = std::get_if<double>(&value);
    constexpr double limit = 9e18;  // just below the int64 maximum, which no double can represent
    return real ? static_cast<std::int64_t>(std::clamp(*real, -limit, limit)) : 0;
}

int Json::integer() const {
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<std::int64_t>(int64(), Limits::min(), Limits::max()));
}

double Json::number() const {
    if (const double* real = std::get_if<double>(&value)) return *real;
    return static_cast<double>(int64());
}

const std::string& Json::text() const {
    static const std::string none;
    const auto* found = std::get_if<std::string>(&value);
    return found ? *found : none;
}

const Json::List& Json::items() const {
    static const List none;
    const List* found = std::get_if<List>(&value);
    return found ? *found : none;
}

const Json::Object& Json::members() const {
    static const Object none;
    const Object* found = std::get_if<Object>(&value);
    return found ? *found : none;
}

std::vector<std::string> Json::texts() const {
    std::vector<std::string> all;
    for (const Json& item : items()) all.push_back(item.text());
    return all;
}

std::vector<int> Json::integers() const {
    std::vector<int> all;
    for (const Json& item : items()) all.push_back(item.integer());
    return all;
}

bool Json::has(std::string_view name) const {
    return std::ranges::any_of(members(), [&](const Member& member) { return member.first == name; });
}

const Json& Json::operator[](std::string_view name) const {
    for (const auto& [key, item] : members()) {
        if (key == name) return item;
    }
    return nothing;
}

const Json& Json::operator[](std::size_t index) const {
    return index < items().size() ? items()[index] : nothing;
}

Json& Json::set(std::string_view name, Json newValue) {
    member(name) = std::move(newValue);
    return *this;
}

// Returns a member so that it can be changed. Adds it if it is missing. If this value is not an object, it
// becomes one.
Json& Json::member(std::string_view name) {
    if (!isObject()) value = Object{};
    auto& all = std::get<Object>(value);
    for (auto& [key, item] : all) {
        if (key == name) return item;
    }
    return all.emplace_back(name, Json()).second;
}

void Json::erase(std::string_view name) {
    if (auto* all = std::get_if<Object>(&value)) {
        std::erase_if(*all, [&](const Member& member) { return member.first == name; });
    }
}

// Adds an item to a list. If this value is not a list, it becomes one.
void Json::add(Json item) {
    if (!isList()) value = List{};
    std::get<List>(value).push_back(std::move(item));
}

// As in RFC 7396: a member that is null in the patch is removed.
void Json::merge(const Json& patch) {
    if (!patch.isObject()) {
        *this = patch;
        return;
    }
    if (!isObject()) value = Object{};
    for (const auto& [name, item] : patch.members()) {
        if (item.isNull()) {
            erase(name);
        } else {
            member(name).merge(item);
        }
    }
}
