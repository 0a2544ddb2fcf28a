#pragma once

#include <rapidjson/document.h>

#include <array>
#include <string>
#include <string_view>
#include <vector>

class JsonDocument;

// A value in a reply, a table or another player's message. Read all data from outside with this class,
// because it checks every access.
//
// Any member may be missing or have the wrong type. The caller then gets a default value, and the members of
// a missing value are missing, too:
//
//     int lv = user["lv"].number();                    // 0 if missing
//     user.get("coin", master->coin);                  // keeps the old value if missing
//     for (Json card : user["cards"].items()) ...      // skips the loop if there is no array
//     for (auto [id, city] : data["cities"].members()) ...
//
// A `Json` is as cheap to copy as a pointer, and valid as long as its document.
class Json {
public:
    struct Member;
    class Items;
    class Members;

    Json() = default;
    Json(const rapidjson::Value& value, const JsonDocument* document = nullptr)
        : value(&value), document(document) {}

    Json operator[](std::string_view member) const;
    Json operator[](const char* member) const { return (*this)[std::string_view(member)]; }
    Json operator[](const std::string& member) const { return (*this)[std::string_view(member)]; }
    Json operator[](int element) const;

    // False if the value is missing or null.
    explicit operator bool() const { return value && !value->IsNull(); }
    bool has(std::string_view member) const { return bool((*this)[member]); }
    bool hasMember(std::string_view member) const;  // even if its value is null
    bool isObject() const { return value && value->IsObject(); }
    bool isArray() const { return value && value->IsArray(); }
    bool isText() const { return value && value->IsString(); }
    bool isNumber() const { return value && value->IsNumber(); }
    int size() const;  // the number of elements or members

    // Return the value, or the default if it is missing or has the wrong type. `number` cuts off decimals.
    int number(int defaultValue = 0) const;
    double real(double defaultValue = 0) const;
    bool flag(bool defaultValue = false) const;
    std::string text(std::string_view defaultValue = {}) const;

    // Writes the value to a variable. If the value is missing or has the wrong type, returns false and leaves
    // the variable unchanged.
    //
    // A `std::vector` receives all elements of the right type. A `std::array` is read by position, so an
    // entry keeps its old value if the element at its position is missing or has the wrong type.
    bool to(int& target) const;
    bool to(long& target) const;
    bool to(float& target) const;
    bool to(double& target) const;
    bool to(bool& target) const;
    bool to(std::string& target) const;
    template <class T>
    bool to(std::vector<T>& target) const;
    template <class T, size_t N>
    bool to(std::array<T, N>& target) const;

    // Like `to`, but for a member of this object.
    template <class T>
    bool get(std::string_view member, T& target) const {
        return (*this)[member].to(target);
    }

    // Returns all elements of a list that is read by position, such as the levels of a team's cards. An
    // element of the wrong type becomes a default value, so that the others keep their index.
    template <class T>
    std::vector<T> places() const;

    Items items() const;      // the elements of an array
    Members members() const;  // the members of an object, in the order of the text

    // Returns the JSON library's own value, which is null if this value is missing.
    const rapidjson::Value& raw() const;

private:
    bool reportWrongType() const;  // always returns false, so that callers can return the result

    const rapidjson::Value* value = nullptr;
    const JsonDocument* document = nullptr;
};

struct Json::Member {
    std::string_view name;
    Json value;
};

class Json::Items {
public:
    struct Iterator {
        const rapidjson::Value* at;
        const JsonDocument* document;
        Json operator*() const { return {*at, document}; }
        Iterator& operator++() { return ++at, *this; }
        bool operator!=(const Iterator& o) const { return at != o.at; }
    };
    Iterator begin() const { return first; }
    Iterator end() const { return last; }

    Iterator first, last;
};

class Json::Members {
public:
    struct Iterator {
        const rapidjson::Value::Member* at;
        const JsonDocument* document;
        Member operator*() const {
            return {{at->name.GetString(), at->name.GetStringLength()}, {at->value, document}};
        }
        Iterator& operator++() { return ++at, *this; }
        bool operator!=(const Iterator& o) const { return at != o.at; }
    };
    Iterator begin() const { return first; }
    Iterator end() const { return last; }

    Iterator first, last;
};

// A parsed JSON text, which owns its values. If the text is invalid, or if a value has the wrong type or is
// out of range, this is logged under the document's name, but only once per document.
class JsonDocument {
public:
    JsonDocument(std::string name, const std::string& text);
    JsonDocument(const JsonDocument&) = delete;
    JsonDocument& operator=(const JsonDocument&) = delete;

    bool isValid() const { return !document.HasParseError(); }
    int errorCode() const { return document.GetParseError(); }
    Json root() const;
    Json operator[](std::string_view member) const { return root()[member]; }

private:
    friend class Json;
    void reportWrongType(const rapidjson::Value&) const;

    std::string name;
    rapidjson::Document document;
    mutable bool hasReported = false;
};

template <class T>
bool Json::to(std::vector<T>& target) const {
    if (!isArray()) return reportWrongType();
    target.clear();
    target.reserve(value->Size());
    for (Json item : items()) {
        T entry{};
        if (item.to(entry)) target.push_back(std::move(entry));
    }
    return true;
}

template <class T, size_t N>
bool Json::to(std::array<T, N>& target) const {
    if (!isArray()) return reportWrongType();
    size_t i = 0;
    for (Json item : items()) {
        if (i == N) break;
        item.to(target[i++]);
    }
    return true;
}

template <class T>
std::vector<T> Json::places() const {
    std::vector<T> list;
    if (!isArray()) {
        reportWrongType();
        return list;
    }
    list.resize(value->Size());
    size_t i = 0;
    for (Json item : items()) {
        T entry{};
        item.to(entry);
        list[i++] = std::move(entry);
    }
    return list;
}

// Returns the JSON text of a value, without spaces and line breaks.
std::string toJsonText(const rapidjson::Value& value);

// Returns the number at the start of a string, or 0. Ids such as "12_card" are sorted by it.
int leadingNumber(const std::string& text);
