// Parses and writes JSON, with rapidjson.
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <cmath>

#include "store/Json.h"

namespace {

// Builds a value from the events of rapidjson's reader. An event that returns false makes the text invalid.
class Builder : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Builder> {
public:
    bool Null() { return put(Json()); }
    bool Bool(bool flag) { return put(flag); }
    bool Int(int number) { return put(number); }
    bool Uint(unsigned number) { return put(number); }
    bool Int64(std::int64_t number) { return put(number); }
    bool Uint64(std::uint64_t number) {
        return std::in_range<std::int64_t>(number) ? put(static_cast<std::int64_t>(number))
                                                   : put(static_cast<double>(number));
    }
    // Numbers such as 2e308 are read as infinity, which JSON cannot contain. Such a text is invalid.
    bool Double(double number) { return std::isfinite(number) && put(number); }
    bool String(const char* text, rapidjson::SizeType length, bool) { return put(std::string(text, length)); }
    bool Key(const char* text, rapidjson::SizeType length, bool) {
        // Adds a member without a value, which `put` sets. If a name is repeated, `operator[]` returns the
        // first member.
        containers.back().members.emplace_back(std::string(text, length), Json());
        return true;
    }
    bool StartObject() { return open({.isObject = true}); }
    bool EndObject(rapidjson::SizeType) {
        Json done(std::move(containers.back().members));
        containers.pop_back();
        return put(std::move(done));
    }
    bool StartArray() { return open({.isObject = false}); }
    bool EndArray(rapidjson::SizeType) {
        Json done(std::move(containers.back().items));
        containers.pop_back();
        return put(std::move(done));
    }

    Json result;

private:
    static constexpr std::size_t maxDepth = 64;  // deeply nested input could otherwise cause a stack overflow

    // An object or a list that is not complete yet.
    struct Container {
        bool isObject;
        Json::Object members = {};
        Json::List items = {};
    };

    bool open(Container container) {
        containers.push_back(std::move(container));
        return containers.size() <= maxDepth;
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
        writer.Double(json.number());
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

// Escapes each "&", because the client replaces everything between two "&".
std::string escapeAmpersands(std::string_view json) {
    std::string result;
    result.reserve(json.size());
    for (auto ampersand = json.find('&'); ampersand != json.npos; ampersand = json.find('&')) {
        result.append(json.substr(0, ampersand)).append("\\u0026");
        json.remove_prefix(ampersand + 1);
    }
    return result.append(json);
}

}  // namespace

Json Json::parse(std::string_view text, bool* isBroken) {
    Builder builder;
    rapidjson::MemoryStream bytes(text.data(), text.size());
    // This stream skips a byte order mark at the start.
    rapidjson::EncodedInputStream<rapidjson::UTF8<>, rapidjson::MemoryStream> stream(bytes);
    rapidjson::Reader reader;
    const bool hasError = reader.Parse<rapidjson::kParseValidateEncodingFlag>(stream, builder).IsError();
    if (isBroken) *isBroken = hasError;
    return hasError ? Json() : std::move(builder.result);
}

std::string Json::write() const {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    writeTo(writer, *this);
    return escapeAmpersands({buffer.GetString(), buffer.GetSize()});
}
