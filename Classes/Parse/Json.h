#pragma once

#include <rapidjson/document.h>

#include <array>
#include <string>
#include <string_view>
#include <vector>

class JsonDocument;

// One value out of a reply, a table or another player's message: the checked way to read it.
//
// Nothing has to be there. A question about a member that is missing or of another type is answered with
// the value that the question brings along, and walking on from nothing gives nothing again:
//
//     int lv = user["lv"].number();                    // 0 when absent
//     user.get("coin", master->coin);                  // keeps the old value when absent
//     for (Json card : user["cards"].items()) ...      // no round when it is no array
//     for (auto [id, city] : data["cities"].members()) ...
//
// Copied as freely as a pointer, and like a pointer it ends with its document.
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

    // Whether there is anything; a null counts as nothing.
    explicit operator bool() const { return value && !value->IsNull(); }
    bool has(std::string_view member) const { return bool((*this)[member]); }
    bool isObject() const { return value && value->IsObject(); }
    bool isArray() const { return value && value->IsArray(); }
    bool isText() const { return value && value->IsString(); }
    bool isNumber() const { return value && value->IsNumber(); }
    int size() const;  // elements or members

    // The value, or the answer given for its absence. A broken number is cut towards zero.
    int number(int otherwise = 0) const;
    double real(double otherwise = 0) const;
    bool flag(bool otherwise = false) const;
    std::string text(std::string_view otherwise = {}) const;

    // Into a variable, by its type; false, and the variable untouched, when nothing fits it.
    // A vector takes the elements that fit and leaves out the others. An array is read by position: its
    // length stays, and an entry without a fitting element keeps what it held.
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

    // The same for a member of this object.
    template <class T>
    bool get(std::string_view member, T& target) const {
        return (*this)[member].to(target);
    }

    // A list where the place of an entry counts (levels beside teams): what does not fit takes the
    // default value and keeps its place.
    template <class T>
    std::vector<T> places() const;

    Items items() const;      // of an array
    Members members() const;  // of an object, in the order in which they were written

    // For code that wants the library's own value; a null when there is nothing.
    const rapidjson::Value& raw() const;

private:
    bool misfit() const;  // false; notes that something else stood here than was asked for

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

// A parsed text and the values in it. It says once in the log that it did not parse, or that something
// in it was of another type than its reader expected; `name` tells which document it was.
class JsonDocument {
public:
    JsonDocument(std::string name, const std::string& text);
    JsonDocument(const JsonDocument&) = delete;
    JsonDocument& operator=(const JsonDocument&) = delete;

    bool isWhole() const { return !document.HasParseError(); }
    int errorCode() const { return document.GetParseError(); }
    Json root() const;
    Json operator[](std::string_view member) const { return root()[member]; }

private:
    friend class Json;
    void noteMisfit(const rapidjson::Value&) const;

    std::string name;
    rapidjson::Document document;
    mutable bool noted = false;
};

template <class T>
bool Json::to(std::vector<T>& target) const {
    if (!isArray()) return misfit();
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
    if (!isArray()) return misfit();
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
        misfit();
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

// The text of a value, without spaces or line breaks.
std::string written(const rapidjson::Value& value);

// The whole number at the start of a text: member names and ids hold their order in it. 0 without one.
int leadingNumber(const std::string& text);
