#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "store/Json.h"

// Converts records to JSON and back. A record lists its members once, in a function that both directions use:
//     void fields(auto visit) { visit("name", name); ... }
// If a member is missing in the JSON, it keeps its initial value. This way, the server can still read players
// that an earlier version has stored.
//
// `fields` is not const, because reading changes the members. Writing therefore needs a `const_cast`.
namespace record {

template <class T>
concept Record = requires(T& value) { value.fields([](const char*, auto&) {}); };

inline Json write(const Json& value) {
    return value;
}
inline Json write(bool value) {
    return value;
}
inline Json write(std::integral auto value) {
    return value;
}
inline Json write(const std::string& value) {
    return value;
}
template <class T>
Json write(const std::vector<T>& values);
template <class T, std::size_t N>
Json write(const std::array<T, N>& values);
template <class T>
Json write(const std::map<std::string, T>& values);
inline Json write(const std::set<std::string>& values) {
    return Json::List(values.begin(), values.end());
}

template <Record T>
Json write(const T& value) {
    Json::Object members;
    const_cast<T&>(value).fields(
        [&](const char* name, const auto& member) { members.emplace_back(name, write(member)); });
    return members;
}

template <class T>
Json write(const std::vector<T>& values) {
    Json::List items;
    items.reserve(values.size());
    for (const T& value : values) items.push_back(write(value));
    return items;
}

template <class T, std::size_t N>
Json write(const std::array<T, N>& values) {
    Json::List items;
    items.reserve(values.size());
    for (const T& value : values) items.push_back(write(value));
    return items;
}

template <class T>
Json write(const std::map<std::string, T>& values) {
    Json::Object members;
    members.reserve(values.size());
    for (const auto& [name, value] : values) members.emplace_back(name, write(value));
    return members;
}

// Like `write`, but skips members with their initial value, which halves the length. `read` restores them
// from the code, so changing an initial value there also changes it for stored players who have the old one.
template <class T>
Json writeBriefly(const T& value) {
    return write(value);
}
template <class T>
Json writeBriefly(const std::map<std::string, T>& values);

template <Record T>
Json writeBriefly(const T& value) {
    static const Json::List initialValues = [] {
        Json::List all;
        T().fields([&](const char*, const auto& member) { all.push_back(writeBriefly(member)); });
        return all;
    }();
    Json::Object members;
    auto initial = initialValues.begin();
    const_cast<T&>(value).fields([&](const char* name, const auto& member) {
        Json json = writeBriefly(member);
        if (json != *initial) members.emplace_back(name, std::move(json));
        ++initial;
    });
    return members;
}

template <class T>
Json writeBriefly(const std::map<std::string, T>& values) {
    Json::Object members;
    for (const auto& [name, value] : values) members.emplace_back(name, writeBriefly(value));
    return members;
}

inline void read(const Json& json, Json& value) {
    value = json;
}
inline void read(const Json& json, bool& value) {
    value = json.flag();
}
inline void read(const Json& json, int& value) {
    value = json.integer();
}
inline void read(const Json& json, std::int64_t& value) {
    value = json.int64();
}
inline void read(const Json& json, std::string& value) {
    value = json.text();
}
template <class T>
void read(const Json& json, std::vector<T>& values);
template <class T, std::size_t N>
void read(const Json& json, std::array<T, N>& values);
template <class T>
void read(const Json& json, std::map<std::string, T>& values);
inline void read(const Json& json, std::set<std::string>& values) {
    for (const std::string& text : json.texts()) values.insert(text);
}

template <Record T>
void read(const Json& json, T& value) {
    // The members are usually in the order in which they were written, so each search starts after the last
    // member that was found.
    const Json::Object& members = json.members();
    auto next = members.begin();
    value.fields([&](const std::string_view name, auto& member) {
        const auto hasName = [&](const Json::Member& candidate) { return candidate.first == name; };
        auto found = std::find_if(next, members.end(), hasName);
        if (found == members.end()) found = std::find_if(members.begin(), next, hasName);
        const bool isMissing = found == members.end() || !hasName(*found);
        if (isMissing) return;
        read(found->second, member);
        next = found + 1;
    });
}

template <class T>
void read(const Json& json, std::vector<T>& values) {
    values.clear();
    for (const Json& item : json.items()) read(item, values.emplace_back());
}

template <class T, std::size_t N>
void read(const Json& json, std::array<T, N>& values) {
    for (std::size_t i = 0; i < N && i < json.items().size(); ++i) read(json[i], values[i]);
}

template <class T>
void read(const Json& json, std::map<std::string, T>& values) {
    values.clear();
    for (const auto& [name, item] : json.members()) read(item, values[name]);
}

}  // namespace record
