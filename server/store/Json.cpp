#include "store/Json.h"

#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

const Json nothing;

// Builds a value from the events of rapidjson's reader.
class Builder : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Builder> {
public:
    bool Null() { return put({}); }
    bool Bool(bool flag) { return put(flag); }
    bool Int(int number) { return put(number); }
    bool Uint(unsigned number) { return put(number); }
    bool Int64(std::int64_t number) { return put(number); }
    bool Uint64(std::uint64_t number) {
        return std::in_range<std::int64_t>(number) ? put(static_cast<std::int64_t>(number))
                                                   : put(static_cast<double>(number));
    }
    // Numbers such as 2e308 are read as infinity, which cannot be written as JSON again.
    bool Double(double number) { return std::isfinite(number) && put(number); }
    bool String(const char* text, rapidjson::SizeType length, bool) { return put(std::string(text, length)); }
    bool Key(const char* text, rapidjson::SizeType length, bool) {
        // If a name is repeated, `operator[]` returns the first member.
        containers.back().members.emplace_back().first.assign(text, length);
        return true;
    }
    bool StartObject() { return open(true); }
    bool EndObject(rapidjson::SizeType) {
        Json done(std::move(containers.back().members));
        containers.pop_back();
        return put(std::move(done));
    }
    bool StartArray() { return open(false); }
    bool EndArray(rapidjson::SizeType) {
        Json done(std::move(containers.back().items));
        containers.pop_back();
        return put(std::move(done));
    }

    Json result;

private:
    // The maximum depth. Deeply nested input could otherwise cause a stack overflow.
    static constexpr std::size_t deepest = 64;

    struct Container {
        bool isObject;
        Json::Object members;  // the last one has no value yet
        Json::List items;
    };

    bool open(bool isObject) {
        containers.push_back({isObject, {}, {}});
        return containers.size() <= deepest;
    }
    bool put(Json value) {
        if (containers.empty()) {
            result = std::move(value);
        } else if (containers.back().isObject) {
            containers.back().members.back().second = std::move(value);
        } else {
            containers.back().items.push_back(std::move(value));
        }
        return true;
    }

    std::vector<Container> containers;
};

template <class Writer>
void writeTo(Writer& writer, const Json& json) {
    if (json.isNull()) {
        writer.Null();
    } else if (json.isBool()) {
        writer.Bool(json.flag());
    } else if (json.isInt()) {
        writer.Int64(json.int64());
    } else if (json.isNumber()) {
        writer.Double(json.number());  // always finite: `Builder` rejects infinity, and no rule calculates it
    } else if (json.isText()) {
        writer.String(json.text().data(), static_cast<rapidjson::SizeType>(json.text().size()));
    } else if (json.isList()) {
        writer.StartArray();
        for (const Json& item : json.items()) writeTo(writer, item);
        writer.EndArray();
    } else {
        writer.StartObject();
        for (const auto& [name, item] : json.members()) {
            writer.Key(name.data(), static_cast<rapidjson::SizeType>(name.size()));
            writeTo(writer, item);
        }
        writer.EndObject();
    }
}

// The client replaces the text between two "&", so each "&" is written as an escape sequence.
std::string withoutAmpersands(std::string_view json) {
    std::string result;
    result.reserve(json.size());
    for (const char letter : json) {
        if (letter == '&') {
            result += "\\u0026";
        } else {
            result += letter;
        }
    }
    return result;
}

}  // namespace

Json Json::parse(std::string_view text, bool* isBroken) {
    Builder builder;
    rapidjson::MemoryStream bytes(text.data(), text.size());
    rapidjson::EncodedInputStream<rapidjson::UTF8<>, rapidjson::MemoryStream> stream(bytes);
    rapidjson::Reader reader;
    const bool isFine = !reader.Parse<rapidjson::kParseValidateEncodingFlag>(stream, builder).IsError();
    if (isBroken) *isBroken = !isFine;
    return isFine ? std::move(builder.result) : Json();
}

std::string Json::write() const {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    writeTo(writer, *this);
    return withoutAmpersands({buffer.GetString(), buffer.GetSize()});
}

bool Json::flag() const {
    const bool* flag = std::get_if<bool>(&value);
    return flag && *flag;
}

std::int64_t Json::int64() const {
    if (const auto* number = std::get_if<std::int64_t>(&value)) return *number;
    const auto* real = std::get_if<double>(&value);
    constexpr double limit = 9e18;  // a little less than the maximum, which a double cannot represent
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

void Json::add(Json item) {
    if (!isList()) value = List{};
    std::get<List>(value).push_back(std::move(item));
}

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
