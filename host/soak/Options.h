#pragma once

#include <algorithm>
#include <cstdlib>
#include <map>
#include <string>

// What was asked for: "--name VALUE", or "--name" alone.
class Options {
public:
    Options(int count, char** words) {
        for (int i = 1; i < count; ++i) {
            const std::string name = words[i];
            const bool hasValue = i + 1 < count && !std::string(words[i + 1]).starts_with("--");
            values[name.starts_with("--") ? name.substr(2) : "?"] = hasValue ? words[++i] : "";
        }
    }

    bool has(const std::string& name) const { return values.contains(name); }
    std::string text(const std::string& name) const { return has(name) ? values.at(name) : ""; }
    template <class Number>
    Number number(const std::string& name, Number otherwise) const {
        const std::string value = text(name);
        return value.empty() ? otherwise : static_cast<Number>(std::strtod(value.c_str(), nullptr));
    }

    // Whether all are among these words.
    bool fit(const std::string& known) const {
        return std::ranges::all_of(values, [list = " " + known + " "](const auto& one) {
            return list.find(" " + one.first + " ") != list.npos;
        });
    }

private:
    std::map<std::string, std::string> values;
};
