#include "engine/base/Format.h"

#include <cctype>
#include <cmath>
#include <cstdio>
#include <optional>

#include "engine/base/Faults.h"

namespace engine {
namespace {

// A place to fill: "%02d" has the flag 0, the width 2 and the kind 'd'.
struct Place {
    bool zeros = false;
    int width = 0;
    int decimals = -1;
    char kind = 0;
    size_t length = 0;
};

// At most two digits; more are no width but text.
std::optional<int> readNumber(std::string_view text, size_t& at) {
    int number = 0;
    for (int digits = 0; at < text.size() && std::isdigit(static_cast<unsigned char>(text[at])); ++at) {
        if (++digits > 2) return std::nullopt;
        number = number * 10 + text[at] - '0';
    }
    return number;
}

// `text` begins with the '%'.
std::optional<Place> readPlace(std::string_view text) {
    Place place;
    size_t at = 1;
    if (at < text.size() && text[at] == '0') {
        place.zeros = true;
        ++at;
    }
    auto width = readNumber(text, at);
    if (!width) return std::nullopt;
    place.width = *width;
    if (at < text.size() && text[at] == '.') {
        ++at;
        auto decimals = readNumber(text, at);
        if (!decimals) return std::nullopt;
        place.decimals = *decimals;
    }
    if (at + 1 < text.size() && text[at] == 'l' && (text[at + 1] == 'd' || text[at + 1] == 'u')) ++at;
    if (at >= text.size() || std::string_view("dufs").find(text[at]) == std::string_view::npos)
        return std::nullopt;
    if (text[at] == 'u' && text[at - 1] != 'l') return std::nullopt;
    place.kind = text[at] == 'u' ? 'd' : text[at];
    place.length = at + 1;
    return place;
}

std::string plainText(const FormatValue& value, int decimals) {
    char text[500];  // the largest number has 309 digits, and up to 99 more behind the point
    if (auto* whole = std::get_if<long>(&value)) return std::to_string(*whole);
    if (auto* number = std::get_if<double>(&value)) {
        return {text, static_cast<size_t>(
                          std::snprintf(text, sizeof text, "%.*f", decimals < 0 ? 6 : decimals, *number))};
    }
    return std::get<std::string>(value);
}

std::optional<std::string> fill(const Place& place, const FormatValue& value) {
    bool isText = std::holds_alternative<std::string>(value);
    if (isText && place.kind != 's') return std::nullopt;
    std::string text;
    if (place.kind == 'd' && std::holds_alternative<double>(value)) {
        text = plainText(std::trunc(std::get<double>(value)) + 0.0, 0);
    } else if (place.kind == 'f' && std::holds_alternative<long>(value)) {
        text = plainText(static_cast<double>(std::get<long>(value)), place.decimals);
    } else {
        text = plainText(value, place.decimals);
        if (place.kind == 's' && place.decimals >= 0 && isText)
            text.resize(std::min(text.size(), static_cast<size_t>(place.decimals)));
    }
    size_t width = static_cast<size_t>(place.width);
    if (text.size() < width) {
        bool zeros = place.zeros && place.kind != 's';
        size_t sign = zeros && text.starts_with('-') ? 1 : 0;
        text.insert(sign, width - text.size(), zeros ? '0' : ' ');
    }
    return text;
}

}  // namespace

std::string formatValues(std::string_view pattern, std::initializer_list<FormatValue> values) {
    const std::string_view whole = pattern;
    std::string result;
    auto next = values.begin();
    while (!pattern.empty()) {
        size_t percent = pattern.find('%');
        result += pattern.substr(0, percent);
        if (percent == std::string_view::npos) break;
        pattern.remove_prefix(percent);
        if (pattern.starts_with("%%")) {
            result += '%';
            pattern.remove_prefix(2);
            continue;
        }
        auto place = readPlace(pattern);
        if (!place) {
            result += '%';
            pattern.remove_prefix(1);
            continue;
        }
        std::optional<std::string> text;
        if (next != values.end()) text = fill(*place, *next);
        if (text)
            ++next;
        else
            Faults::report("value for a text", std::string(whole));
        result += text ? *text : std::string(pattern.substr(0, place->length));
        pattern.remove_prefix(place->length);
    }
    return result;
}

}  // namespace engine
