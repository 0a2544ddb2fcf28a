// Replaces placeholders by values, like `printf`. Placeholders without a matching value stay unchanged,
// because the text may come from outside the program.
#include "engine/base/Format.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdio>
#include <optional>

#include "engine/base/Faults.h"
#include "engine/base/Utf8.h"

namespace engine {
namespace {

// A placeholder such as "%02d", which has the width 2, leading zeros and the type 'd'.
struct Placeholder {
    bool hasLeadingZeros = false;
    int width = 0;                 // in characters; shorter values are padded
    std::optional<int> precision;  // the decimals of a number, or the maximum length of a string
    char type = 0;                 // d, f or s
    size_t length = 0;             // of the placeholder itself
};

// Reads a width or a precision. Returns nothing if it has more than two digits, because the text is not a
// placeholder then.
std::optional<int> readNumber(std::string_view text, size_t& at) {
    int number = 0;
    for (int digits = 0; at < text.size() && std::isdigit(static_cast<unsigned char>(text[at])); ++at) {
        if (++digits > 2) return std::nullopt;
        number = number * 10 + text[at] - '0';
    }
    return number;
}

// Reads a placeholder at the start of the text. Returns nothing if it is not a valid one.
std::optional<Placeholder> readPlaceholder(std::string_view text) {
    Placeholder placeholder;
    size_t at = 1;  // after the percent sign
    if (at < text.size() && text[at] == '0') {
        placeholder.hasLeadingZeros = true;
        ++at;
    }
    auto width = readNumber(text, at);
    if (!width) return std::nullopt;
    placeholder.width = *width;
    if (at < text.size() && text[at] == '.') {
        ++at;
        placeholder.precision = readNumber(text, at);
        if (!placeholder.precision) return std::nullopt;
    }
    const std::string_view rest = text.substr(at);
    const bool isLongNumber = rest.starts_with("ld") || rest.starts_with("lu");
    if (isLongNumber) {  // the same as "d" here
        placeholder.type = 'd';
        placeholder.length = at + 2;
        return placeholder;
    }
    if (rest.empty() || std::string_view("dfs").find(rest[0]) == std::string_view::npos) return std::nullopt;
    placeholder.type = rest[0];
    placeholder.length = at + 1;
    return placeholder;
}

std::string decimalText(double number, std::optional<int> decimals) {
    constexpr int usualDecimals = 6;
    char text[500];  // enough for the 309 digits of the largest number and 99 decimals
    const int length = std::snprintf(text, sizeof text, "%.*f", decimals.value_or(usualDecimals), number);
    return {text, static_cast<size_t>(length)};
}

std::string firstCharacters(std::string_view text, int count) {
    std::string_view rest = text;
    for (int i = 0; i < count && !rest.empty(); ++i) takeCharacter(rest);
    return std::string(text.substr(0, text.size() - rest.size()));
}

// Returns nothing if the value is a text and the placeholder is for a number. Numbers fit everywhere.
std::optional<std::string> toText(const FormatValue& value, const Placeholder& placeholder) {
    const std::optional<int> precision = placeholder.precision;
    if (auto* text = std::get_if<std::string>(&value)) {
        if (placeholder.type != 's') return std::nullopt;
        return precision ? firstCharacters(*text, *precision) : *text;
    }
    if (auto* whole = std::get_if<long>(&value)) {
        const bool wantsDecimals = placeholder.type == 'f';
        return wantsDecimals ? decimalText(static_cast<double>(*whole), precision) : std::to_string(*whole);
    }
    const double number = std::get<double>(value);
    if (placeholder.type != 'd') return decimalText(number, precision);
    return decimalText(std::trunc(number) + 0.0, 0);  // adding 0 turns -0 into 0
}

std::string padded(std::string text, const Placeholder& placeholder) {
    const auto length = static_cast<int>(std::ranges::count_if(text, beginsCharacter));
    if (length >= placeholder.width) return text;
    const bool addsZeros = placeholder.hasLeadingZeros && placeholder.type != 's';
    const size_t start = addsZeros && text.starts_with('-') ? 1 : 0;  // zeros come after the sign
    text.insert(start, static_cast<size_t>(placeholder.width - length), addsZeros ? '0' : ' ');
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
        if (pattern.starts_with("%%")) {  // stands for a single percent sign
            result += '%';
            pattern.remove_prefix(2);
            continue;
        }
        const auto placeholder = readPlaceholder(pattern);
        if (!placeholder) {
            result += '%';
            pattern.remove_prefix(1);
            continue;
        }
        std::optional<std::string> text;
        if (next != values.end()) text = toText(*next, *placeholder);
        if (text) {
            result += padded(*text, *placeholder);
            ++next;
        } else {  // keep the placeholder; the next one may match this value
            Faults::report("value for a text", std::string(wholePattern));
            result += pattern.substr(0, placeholder->length);
        }
        pattern.remove_prefix(placeholder->length);
    }
    return result;
}

}  // namespace engine
