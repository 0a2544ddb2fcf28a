#pragma once

#include <array>
#include <concepts>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "store/Json.h"

// Turns records into JSON and back. A record lists its members once, in a function
//     template <class Visit> void fields(Visit visit) { visit("name", name); ... }
// and both directions walk that list. A member that is missing in the JSON keeps its initial value, so that
// players stored by an earlier version can still be read.
namespace record {

template <class T>
concept Record = requires(T& value) {
    value.fields([](const char*, auto&) {});
};

inline Json write(const Json& value) {
    return value;
}
inline Json write(bool value) {
    return value;
}
inline Json write(std::integral auto value) {
    return value;
}
inline Json write(double value) {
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
    Json json = Json::object();
    const_cast<T&>(value).fields(
        [&](const char* name, const auto& member) { json.set(name, write(member)); });
    return json;
}

template <class T>
Json write(const std::vector<T>& values) {
    Json json = Json::list();
    for (const T& value : values) json.add(write(value));
    return json;
}

template <class T, std::size_t N>
Json write(const std::array<T, N>& values) {
    Json json = Json::list();
    for (const T& value : values) json.add(write(value));
    return json;
}

template <class T>
Json write(const std::map<std::string, T>& values) {
    Json json = Json::object();
    for (const auto& [name, value] : values) json.set(name, write(value));
    return json;
}

inline void read(const Json& json, Json& value) {
    value = json;
}
inline void read(const Json& json, bool& value) {
    value = json.truth();
}
inline void read(const Json& json, int& value) {
    value = json.integer();
}
inline void read(const Json& json, std::int64_t& value) {
    value = json.whole();
}
inline void read(const Json& json, double& value) {
    value = json.number();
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
    value.fields([&](const char* name, auto& member) {
        if (json.has(name)) read(json[name], member);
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
