// Reads JSON data from outside. A missing value or a wrong type leads to a default value. The first wrong
// type in a document is logged.
#include "Parse/Json.h"

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <optional>
#include <utility>

#include "engine/base/Log.h"

namespace {

const rapidjson::Value nothing;

// In the order of `rapidjson::Type`.
const char* const typeNames[] = {"null", "false", "true", "object", "list", "text", "number"};

// Returns the integer part of a number, or nothing if the value is not a number or does not fit into 64 bits.
std::optional<int64_t> wholeNumber(const rapidjson::Value& value) {
    if (value.IsInt64()) return value.GetInt64();
    if (!value.IsNumber()) return {};
    const double real = value.GetDouble();
    constexpr double tooLarge = 0x1p63;  // the smallest number that is too large
    const bool fits = real >= -tooLarge && real < tooLarge;
    return fits ? std::optional(static_cast<int64_t>(real)) : std::nullopt;
}

// An empty `string_view` may contain a null pointer, which rapidjson does not accept.
rapidjson::Value nameOf(std::string_view member) {
    return rapidjson::Value(rapidjson::StringRef(member.data() ? member.data() : "", member.size()));
}

}  // namespace

// --- Members and elements

Json Json::operator[](std::string_view member) const {
    if (!isObject()) {
        reportWrongType();
        return {};
    }
    const auto found = value->FindMember(nameOf(member));
    return found == value->MemberEnd() ? Json() : Json(found->value, document);
}

bool Json::hasMember(std::string_view member) const {
    return isObject() && value->HasMember(nameOf(member));
}

Json Json::operator[](int element) const {
    if (!isArray()) {
        reportWrongType();
        return {};
    }
    const bool isInside = element >= 0 && element < size();
    return isInside ? Json((*value)[static_cast<rapidjson::SizeType>(element)], document) : Json();
}

int Json::size() const {
    if (isArray()) return static_cast<int>(value->Size());
    return isObject() ? static_cast<int>(value->MemberCount()) : 0;
}

// --- Values

int Json::number(int defaultValue) const {
    int result = 0;
    return to(result) ? result : defaultValue;
}

double Json::real(double defaultValue) const {
    double result = 0;
    return to(result) ? result : defaultValue;
}

bool Json::flag(bool defaultValue) const {
    bool result = false;
    return to(result) ? result : defaultValue;
}

std::string Json::text(std::string_view defaultValue) const {
    std::string result;
    return to(result) ? result : std::string(defaultValue);
}

bool Json::to(int& target) const {
    const auto whole = value ? wholeNumber(*value) : std::nullopt;
    if (!whole || !std::in_range<int>(*whole)) return reportWrongType();
    target = static_cast<int>(*whole);
    return true;
}

// Rejects numbers that are far too large for a time or a total, so that the difference of two values cannot
// overflow.
bool Json::to(long& target) const {
    constexpr int64_t most = int64_t{1} << 53;
    const auto whole = value ? wholeNumber(*value) : std::nullopt;
    if (!whole || *whole > most || *whole < -most || !std::in_range<long>(*whole)) return reportWrongType();
    target = static_cast<long>(*whole);
    return true;
}

bool Json::to(float& target) const {
    double wide;
    if (!to(wide)) return false;
    if (std::abs(wide) > std::numeric_limits<float>::max()) return reportWrongType();
    target = static_cast<float>(wide);
    return true;
}

bool Json::to(double& target) const {
    if (!isNumber()) return reportWrongType();
    target = value->GetDouble();
    return true;
}

bool Json::to(bool& target) const {
    if (!value || !value->IsBool()) return reportWrongType();
    target = value->GetBool();
    return true;
}

bool Json::to(std::string& target) const {
    if (!isText()) return reportWrongType();
    target.assign(value->GetString(), value->GetStringLength());
    return true;
}

Json::Items Json::items() const {
    if (!isArray()) {
        reportWrongType();
        return {};
    }
    return {{value->Begin(), document}, {value->End(), document}};
}

Json::Members Json::members() const {
    if (!isObject()) {
        reportWrongType();
        return {};
    }
    const rapidjson::Value::Member* first = value->MemberCount() ? &*value->MemberBegin() : nullptr;
    return {{first, document}, {first + value->MemberCount(), document}};
}

const rapidjson::Value& Json::raw() const {
    return value ? *value : nothing;
}

// Always returns false, so that callers can return the result. A missing value is normal, so it is not
// reported.
bool Json::reportWrongType() const {
    const bool isMissing = !value || value->IsNull();
    if (document && !isMissing) document->reportWrongType(*value);
    return false;
}

// --- Documents

// Parses without recursion, because deeply nested data from outside could overflow the stack.
JsonDocument::JsonDocument(std::string name, const std::string& text) : name(std::move(name)) {
    document.Parse<rapidjson::kParseIterativeFlag>(text.c_str());
    if (!isValid()) engine::log("GetParseError %s %d", this->name.c_str(), errorCode());
}

Json JsonDocument::root() const {
    return isValid() ? Json(document, this) : Json();
}

void JsonDocument::reportWrongType(const rapidjson::Value& value) const {
    if (hasReported) return;
    hasReported = true;
    engine::log("%s: invalid %s; using default values", name.c_str(), typeNames[value.GetType()]);
}

// --- Texts

// Only for values that the game has created: the writer is recursive, so deeply nested data from outside
// could overflow the stack.
std::string toJsonText(const rapidjson::Value& value) {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    value.Accept(writer);
    return {buffer.GetString(), buffer.GetSize()};
}

// A text without a number counts as 0.
int leadingNumber(const std::string& text) {
    long number = std::strtol(text.c_str(), nullptr, 10);
    return static_cast<int>(
        std::clamp<long>(number, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}
