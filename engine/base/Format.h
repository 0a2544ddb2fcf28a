#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

namespace engine {

using FormatValue = std::variant<long, double, std::string>;

std::string formatValues(std::string_view pattern, std::initializer_list<FormatValue> values);

template <class T>
FormatValue formatValue(const T& value) {
    if constexpr (std::is_floating_point_v<T>) {
        return static_cast<double>(value);
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        return static_cast<long>(value);
    } else {
        return std::string(value);
    }
}

// Fills the places of a text that comes from a table, a reply or a file: %d %ld %lu %f %s with their
// widths (%02d, %.2f), in order; %% gives %. A number fits %s, a text does not fit %d. A place without a
// fitting value stays as it is written, which is reported; surplus values are ignored.
//
// An object, since a function would share its name with the standard library's: that one is found by the type
// of a text and leaves every place unfilled.
struct Formatter {
    template <class... Values>
    std::string operator()(std::string_view pattern, const Values&... values) const {
        return formatValues(pattern, {formatValue(values)...});
    }
};
inline constexpr Formatter format;

}  // namespace engine
