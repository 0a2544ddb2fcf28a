// Gives access to the members of JSON objects. If a member is missing or has the wrong type, the caller
// receives a default value. `JsonPart` reports wrong types and members that the program never reads.
// `JsonValue` reports nothing, because only its callers know which types are valid.
#include <rapidjson/document.h>

#include <algorithm>
#include <utility>

#include "engine/io/JsonFile.h"

namespace engine {
namespace {

constexpr std::string_view note = "note";  // a member for comments, because JSON has none

// Prevents overflows. Valid files contain no numbers of this size.
double limited(double number) {
    return std::clamp(number, -1e9, 1e9);
}
float toFloat(const rapidjson::Value& number) {
    return static_cast<float>(limited(number.GetDouble()));
}

std::string_view asView(const rapidjson::Value& text) {
    return {text.GetString(), text.GetStringLength()};
}

// Returns the object's member "name", so that error messages tell which object is meant.
std::string_view nameOf(const rapidjson::Value& object) {
    auto name = object.FindMember("name");
    return name != object.MemberEnd() && name->value.IsString() ? asView(name->value) : std::string_view();
}

bool isNumber(const rapidjson::Value& value) {
    return value.IsNumber();
}

bool isNumbers(const rapidjson::Value& value, size_t minCount, size_t maxCount) {
    return value.IsArray() && value.Size() >= minCount && value.Size() <= maxCount &&
           std::all_of(value.Begin(), value.End(), isNumber);
}

std::vector<float> toFloats(const rapidjson::Value& numbers) {
    std::vector<float> list;
    for (const auto& number : numbers.GetArray()) list.push_back(toFloat(number));
    return list;
}

}  // namespace

Color4B toColor(std::span<const float> rgba) {
    auto part = [&](size_t i) { return static_cast<int>(std::clamp(rgba[i], 0.0f, 255.0f)); };
    return {part(0), part(1), part(2), rgba.size() > 3 ? part(3) : 255};
}

// --- Values of any type

bool JsonValue::isNumber() const {
    return value && value->IsNumber();
}
bool JsonValue::isFlag() const {
    return value && value->IsBool();
}
bool JsonValue::isText() const {
    return value && value->IsString();
}
bool JsonValue::isList() const {
    return value && value->IsArray();
}
float JsonValue::number(float fallback) const {
    return isNumber() ? toFloat(*value) : fallback;
}
bool JsonValue::flag(bool fallback) const {
    return isFlag() ? value->GetBool() : fallback;
}
std::string JsonValue::text(const std::string& fallback) const {
    return isText() ? std::string(asView(*value)) : fallback;
}
std::optional<Vec2> JsonValue::point() const {
    if (!value || !isNumbers(*value, 2, 2)) return std::nullopt;
    return Vec2(toFloat((*value)[0]), toFloat((*value)[1]));
}
std::optional<Color4B> JsonValue::color() const {
    if (!value || !isNumbers(*value, 3, 4)) return std::nullopt;
    return toColor(toFloats(*value));
}
size_t JsonValue::size() const {
    return isList() ? value->Size() : 0;
}
JsonValue JsonValue::operator[](size_t index) const {
    if (index >= size()) return {};
    return JsonValue(&(*value)[static_cast<rapidjson::SizeType>(index)]);
}

// --- Objects

JsonPart::JsonPart(const JsonFile* file, const rapidjson::Value* object)
    : file(file), object(object), areRead(object ? object->MemberCount() : 0) {}

JsonPart::JsonPart(JsonPart&& other) noexcept
    : file(other.file), object(std::exchange(other.object, nullptr)), areRead(std::move(other.areRead)) {}

// Reports the members that the program has not read while this object existed. Their names are probably
// misspelt.
JsonPart::~JsonPart() {
    for (size_t i = 0; object && i < areRead.size(); ++i) {
        const auto& name = (object->MemberBegin() + static_cast<std::ptrdiff_t>(i))->name;
        if (!areRead[i] && asView(name) != note)
            file->report("unknown member", asView(name), nameOf(*object));
    }
}

bool JsonPart::has(std::string_view member) const {
    return object && std::any_of(object->MemberBegin(), object->MemberEnd(),
                                 [&](const auto& m) { return asView(m.name) == member; });
}

const rapidjson::Value* JsonPart::take(std::string_view member) {
    // Members are usually read in the order of the file, so the search starts after the one that was read
    // last. If there is no object, `areRead` is empty.
    for (size_t i = 0; i < areRead.size(); ++i) {
        const size_t index = (next + i) % areRead.size();
        const auto& candidate = *(object->MemberBegin() + static_cast<std::ptrdiff_t>(index));
        if (asView(candidate.name) != member) continue;
        areRead[index] = true;
        next = index + 1;
        return &candidate.value;
    }
    return nullptr;
}

// Returns null and reports the member if it has the wrong type.
template <class Test>
const rapidjson::Value* JsonPart::take(std::string_view member, Test hasRightType) {
    const rapidjson::Value* value = take(member);
    if (!value || hasRightType(*value)) return value;
    reportInvalid(member);
    return nullptr;
}

void JsonPart::reportInvalid(std::string_view member) const {
    if (object) file->report("wrong member", member, nameOf(*object));
}

void JsonPart::ignoreRest() {
    areRead.assign(areRead.size(), true);
}

float JsonPart::number(std::string_view member, float fallback) {
    return JsonValue(take(member, isNumber)).number(fallback);
}

// Truncates fractions.
int JsonPart::integer(std::string_view member, int fallback) {
    auto* value = take(member, isNumber);
    return value ? static_cast<int>(limited(value->GetDouble())) : fallback;
}

bool JsonPart::flag(std::string_view member, bool fallback) {
    return JsonValue(take(member, [](const auto& v) { return v.IsBool(); })).flag(fallback);
}

std::string JsonPart::text(std::string_view member, const std::string& fallback) {
    return JsonValue(take(member, [](const auto& v) { return v.IsString(); })).text(fallback);
}

std::vector<float> JsonPart::numbers(std::string_view member, size_t minCount, size_t maxCount) {
    auto* value = take(member, [&](const auto& v) { return isNumbers(v, minCount, maxCount); });
    return value ? toFloats(*value) : std::vector<float>();
}

Vec2 JsonPart::point(std::string_view member, Vec2 fallback) {
    auto xy = numbers(member, 2, 2);
    return xy.empty() ? fallback : Vec2(xy[0], xy[1]);
}

Size JsonPart::size(std::string_view member, Size fallback) {
    Vec2 xy = point(member, {fallback.width, fallback.height});
    return {xy.x, xy.y};
}

Color4B JsonPart::color(std::string_view member, Color4B fallback) {
    auto rgba = numbers(member, 3, 4);
    return rgba.empty() ? fallback : toColor(rgba);
}

JsonPart JsonPart::part(std::string_view member) {
    return {file, take(member, [](const auto& v) { return v.IsObject(); })};
}

std::vector<JsonPart> JsonPart::parts(std::string_view member) {
    std::vector<JsonPart> list;
    auto* value = take(member, [](const auto& v) { return v.IsArray(); });
    if (!value) return list;
    list.reserve(value->Size());
    for (const auto& element : value->GetArray()) {
        if (element.IsObject()) {
            list.emplace_back(file, &element);
        } else {
            reportInvalid(member);
        }
    }
    return list;
}

std::vector<std::string> JsonPart::names() {
    std::vector<std::string> list;
    if (!object) return list;
    ignoreRest();  // the caller will read all members
    for (const auto& member : object->GetObject()) {
        if (asView(member.name) != note) list.emplace_back(asView(member.name));
    }
    return list;
}

JsonValue JsonPart::value(std::string_view member) {
    return JsonValue(take(member));
}

}  // namespace engine
