#pragma once

#include <algorithm>
#include <cstdlib>
#include <map>
#include <string>

// The options on the command line. Each is "--name VALUE" or just "--name".
class Options {
public:
    Options(int count, char** words) {
        for (int i = 1; i < count; ++i) {
            const std::string word = words[i];
            const std::string name = word.starts_with("--") ? word.substr(2) : invalid;
            const bool hasValue = i + 1 < count && !std::string(words[i + 1]).starts_with("--");
            if (hasValue) ++i;
            values[name] = hasValue ? words[i] : "";
        }
    }

    bool has(const std::string& name) const { return values.contains(name); }
    std::string text(const std::string& name) const { return has(name) ? values.at(name) : ""; }
    template <class Number>
    Number number(const std::string& name, Number defaultValue) const {
        const std::string value = text(name);
        return value.empty() ? defaultValue : static_cast<Number>(std::strtod(value.c_str(), nullptr));
    }

    // Returns false if an option is not listed in `names`, which is separated by spaces.
    bool areAllIn(const std::string& names) const {
        return std::ranges::all_of(values, [list = " " + names + " "](const auto& option) {
            return list.find(" " + option.first + " ") != list.npos;
        });
    }

private:
    static constexpr const char* invalid = "?";  // the key of words that belong to no option
    std::map<std::string, std::string> values;
};
