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

// Fills in the placeholders of a string. Safe for any string, even from a table, a reply or a file. %d %ld
// %lu %f %s, also with a width (%02d, %.2f), are filled in order, and %% becomes %. %s also accepts a number,
// but %d does not accept a string. Placeholders without a matching value stay unchanged and are reported to
// `Faults`. Extra values are ignored.
//
// `format` is an object, not a function: with a `std::string` as argument, the compiler would also consider
// `std::format`, which ignores these placeholders.
struct Formatter {
    template <class... Values>
    std::string operator()(std::string_view pattern, const Values&... values) const {
        return formatValues(pattern, {formatValue(values)...});
    }
};
inline constexpr Formatter format;

}  // namespace engine
