#include "engine/base/Format.h"

#include <cctype>
#include <cmath>
#include <cstdio>
#include <optional>

#include "engine/base/Faults.h"

namespace engine {
namespace {

// A placeholder such as "%02d", which has the width 2, leading zeros and the type 'd'.
struct Placeholder {
    bool hasLeadingZeros = false;
    int width = 0;
    int decimals = -1;  // -1: as many as usual
    char type = 0;      // d, f or s
    size_t length = 0;  // of the placeholder itself
};

// Reads a width or a number of decimals. It has at most two digits; if there are more, this is not a
// placeholder.
std::optional<int> readNumber(std::string_view text, size_t& at) {
    int number = 0;
    for (int digits = 0; at < text.size() && std::isdigit(static_cast<unsigned char>(text[at])); ++at) {
        if (++digits > 2) return std::nullopt;
        number = number * 10 + text[at] - '0';
    }
    return number;
}

// Reads a placeholder at the start of the text. Returns nothing if there is only a percent sign.
std::optional<Placeholder> readPlaceholder(std::string_view text) {
    Placeholder place;
    size_t at = 1;
    if (at < text.size() && text[at] == '0') {
        place.hasLeadingZeros = true;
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
    const std::string_view rest = text.substr(at);
    if (rest.starts_with("ld") || rest.starts_with("lu")) {
        place.type = 'd';
        place.length = at + 2;
        return place;
    }
    if (rest.empty() || std::string_view("dfs").find(rest[0]) == std::string_view::npos) return std::nullopt;
    place.type = rest[0];
    place.length = at + 1;
    return place;
}

std::string toText(const FormatValue& value, int decimals) {
    char text[500];  // enough for the largest number, which has 309 digits, and 99 decimals
    if (auto* whole = std::get_if<long>(&value)) return std::to_string(*whole);
    if (auto* number = std::get_if<double>(&value)) {
        return {text, static_cast<size_t>(
                          std::snprintf(text, sizeof text, "%.*f", decimals < 0 ? 6 : decimals, *number))};
    }
    return std::get<std::string>(value);
}

// Returns nothing if the value does not match the type of the placeholder.
std::optional<std::string> fill(const Placeholder& place, const FormatValue& value) {
    const bool isText = std::holds_alternative<std::string>(value);
    if (isText && place.type != 's') return std::nullopt;
    std::string text;
    if (place.type == 'd' && std::holds_alternative<double>(value)) {
        text = toText(std::trunc(std::get<double>(value)) + 0.0, 0);
    } else if (place.type == 'f' && std::holds_alternative<long>(value)) {
        text = toText(static_cast<double>(std::get<long>(value)), place.decimals);
    } else {
        text = toText(value, place.decimals);
        if (place.type == 's' && place.decimals >= 0 && isText)
            text.resize(std::min(text.size(), static_cast<size_t>(place.decimals)));
    }
    size_t width = static_cast<size_t>(place.width);
    if (text.size() < width) {
        const bool addsZeros = place.hasLeadingZeros && place.type != 's';
        const size_t start = addsZeros && text.starts_with('-') ? 1 : 0;  // zeros come after the sign
        text.insert(start, width - text.size(), addsZeros ? '0' : ' ');
    }
    return text;
}

}  // namespace

std::string formatValues(std::string_view pattern, std::initializer_list<FormatValue> values) {
    const std::string_view wholePattern = pattern;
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
        const auto place = readPlaceholder(pattern);
        if (!place) {
            result += '%';
            pattern.remove_prefix(1);
            continue;
        }
        std::optional<std::string> text;
        if (next != values.end()) text = fill(*place, *next);
        if (text) {
            result += *text;
            ++next;
        } else {
            Faults::report("value for a text", std::string(wholePattern));
            result += pattern.substr(0, place->length);  // leave the placeholder as it is
        }
        pattern.remove_prefix(place->length);
    }
    return result;
}

}  // namespace engine
