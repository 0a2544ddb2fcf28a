#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

// A JSON value that can be copied, compared and changed like any other value.
//
// Nearly all JSON comes from clients, tables or old records, so reading never fails: a member that is missing
// or has the wrong type gives an empty value (0, "", false or an empty list). Objects keep the order in which
// their members were added. rapidjson does the parsing and writing.
class Json {
public:
    using List = std::vector<Json>;
    using Member = std::pair<std::string, Json>;
    using Object = std::vector<Member>;

    Json() = default;
    Json(bool value) : value(value) {}
    Json(std::integral auto number) : value(static_cast<std::int64_t>(number)) {}
    Json(double number) : value(number) {}
    Json(const char* text) : value(std::string(text)) {}
    Json(std::string text) : value(std::move(text)) {}
    Json(List list) : value(std::move(list)) {}
    Json(Object object) : value(std::move(object)) {}
    template <class T>
    Json(const std::vector<T>& items) : value(List(items.begin(), items.end())) {}

    static Json object(std::initializer_list<Member> members = {}) { return Object(members); }
    static Json list(std::initializer_list<Json> items = {}) { return List(items); }

    // Returns null for invalid JSON. `isBroken` distinguishes this from the valid text "null".
    static Json parse(std::string_view text, bool* isBroken = nullptr);
    // Returns the JSON in one line. "&" is written as \u0026, because the client replaces any text between
    // two "&".
    std::string write() const;

    bool isNull() const { return std::holds_alternative<std::monostate>(value); }
    bool isBool() const { return std::holds_alternative<bool>(value); }
    bool isInt() const { return std::holds_alternative<std::int64_t>(value); }
    bool isNumber() const { return isInt() || std::holds_alternative<double>(value); }
    bool isText() const { return std::holds_alternative<std::string>(value); }
    bool isList() const { return std::holds_alternative<List>(value); }
    bool isObject() const { return std::holds_alternative<Object>(value); }

    bool flag() const;
    std::int64_t int64() const;
    int integer() const;  // clamped to the range of `int`
    double number() const;
    const std::string& text() const;
    const List& items() const;
    const Object& members() const;
    std::vector<std::string> texts() const;
    std::vector<int> integers() const;
    std::size_t size() const { return isObject() ? members().size() : items().size(); }
    bool empty() const { return size() == 0; }

    bool has(std::string_view name) const;
    const Json& operator[](std::string_view name) const;
    const Json& operator[](const char* name) const { return (*this)[std::string_view(name)]; }
    const Json& operator[](const std::string& name) const { return (*this)[std::string_view(name)]; }
    const Json& operator[](std::size_t index) const;
    const Json& operator[](int index) const { return (*this)[static_cast<std::size_t>(index)]; }

    // Sets a member. If this value is not an object, it becomes one.
    Json& set(std::string_view name, Json newValue);
    // Returns the member so that it can be changed. Adds it if it is missing.
    Json& member(std::string_view name);
    void erase(std::string_view name);
    void add(Json item);

    // Applies a JSON merge patch: null removes a member, objects are merged, and everything else is replaced.
    void merge(const Json& patch);

    bool operator==(const Json&) const = default;

private:
    std::variant<std::monostate, bool, std::int64_t, double, std::string, List, Object> value;
};
