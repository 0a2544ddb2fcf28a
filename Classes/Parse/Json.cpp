#include "Parse/Json.h"

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <utility>

#include "engine/base/Log.h"

namespace {

const rapidjson::Value nothing;

const char* const typeNames[] = {"null", "false", "true", "object", "list", "text", "number"};

// A JSON number as a whole one, cut towards zero; false when it does not fit.
template <class T>
bool asWhole(const rapidjson::Value& value, T& target) {
    if (value.IsInt64()) {
        int64_t whole = value.GetInt64();
        if (whole < std::numeric_limits<T>::min() || whole > std::numeric_limits<T>::max()) return false;
        target = static_cast<T>(whole);
        return true;
    }
    if (!value.IsNumber()) return false;
    double real = std::trunc(value.GetDouble());
    // The largest long is no double; the next one above it is.
    if (!(real >= double(std::numeric_limits<T>::min()) && real < double(std::numeric_limits<T>::max())))
        return false;
    target = static_cast<T>(real);
    return true;
}

}  // namespace

Json Json::operator[](std::string_view member) const {
    if (!isObject()) {
        misfit();
        return {};
    }
    rapidjson::Value name(rapidjson::StringRef(member.data() ? member.data() : "", member.size()));
    auto found = value->FindMember(name);
    return found == value->MemberEnd() ? Json() : Json(found->value, document);
}

Json Json::operator[](int element) const {
    if (!isArray()) {
        misfit();
        return {};
    }
    bool inside = element >= 0 && static_cast<rapidjson::SizeType>(element) < value->Size();
    return inside ? Json((*value)[static_cast<rapidjson::SizeType>(element)], document) : Json();
}

int Json::size() const {
    if (isArray()) return static_cast<int>(value->Size());
    return isObject() ? static_cast<int>(value->MemberCount()) : 0;
}

int Json::number(int otherwise) const {
    to(otherwise);
    return otherwise;
}

double Json::real(double otherwise) const {
    to(otherwise);
    return otherwise;
}

bool Json::flag(bool otherwise) const {
    to(otherwise);
    return otherwise;
}

std::string Json::text(std::string_view otherwise) const {
    std::string result;
    return to(result) ? result : std::string(otherwise);
}

bool Json::to(int& target) const {
    return (value && asWhole(*value, target)) || misfit();
}

// Times and totals. What is larger than any of them is none, so that two of them can be told apart by a
// subtraction.
bool Json::to(long& target) const {
    constexpr int64_t most = int64_t{1} << 53;
    int64_t whole = 0;
    if (!value || !asWhole(*value, whole) || whole > most || whole < -most || !std::in_range<long>(whole))
        return misfit();
    target = static_cast<long>(whole);
    return true;
}

bool Json::to(float& target) const {
    double wide;
    if (!to(wide)) return false;
    if (std::abs(wide) > std::numeric_limits<float>::max()) return misfit();
    target = static_cast<float>(wide);
    return true;
}

bool Json::to(double& target) const {
    if (!isNumber()) return misfit();
    target = value->GetDouble();
    return true;
}

bool Json::to(bool& target) const {
    if (!value || !value->IsBool()) return misfit();
    target = value->GetBool();
    return true;
}

bool Json::to(std::string& target) const {
    if (!isText()) return misfit();
    target.assign(value->GetString(), value->GetStringLength());
    return true;
}

Json::Items Json::items() const {
    if (!isArray()) {
        misfit();
        return {{nullptr, document}, {nullptr, document}};
    }
    return {{value->Begin(), document}, {value->End(), document}};
}

Json::Members Json::members() const {
    if (!isObject()) {
        misfit();
        return {{nullptr, document}, {nullptr, document}};
    }
    const rapidjson::Value::Member* first = value->MemberCount() ? &*value->MemberBegin() : nullptr;
    return {{first, document}, {first + value->MemberCount(), document}};
}

const rapidjson::Value& Json::raw() const {
    return value ? *value : nothing;
}

bool Json::misfit() const {
    if (document && *this) document->noteMisfit(*value);
    return false;
}

// Read without recursion: the depth of a text from outside must not end the program.
JsonDocument::JsonDocument(std::string name, const std::string& text) : name(std::move(name)) {
    document.Parse<rapidjson::kParseIterativeFlag>(text.c_str());
    if (!isWhole()) engine::log("GetParseError %s %d", this->name.c_str(), errorCode());
}

Json JsonDocument::root() const {
    return isWhole() ? Json(document, this) : Json();
}

void JsonDocument::noteMisfit(const rapidjson::Value& value) const {
    if (noted) return;
    noted = true;
    engine::log("%s: a %s stands where something else belongs; defaults are used", name.c_str(),
                typeNames[value.GetType()]);
}

std::string written(const rapidjson::Value& value) {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    value.Accept(writer);
    return {buffer.GetString(), buffer.GetSize()};
}

int leadingNumber(const std::string& text) {
    long number = std::strtol(text.c_str(), nullptr, 10);
    return static_cast<int>(
        std::clamp<long>(number, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}
