#include "Tools/StringTools.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

#include "Parse/Json.h"
#include "Tools/MultiLanguageTools.h"

namespace {

// Returns the text with `"`, `\` and line breaks escaped, as it must be inside a JSON string.
std::string escapedForJson(const std::string& text) {
    std::string escaped;
    for (char c : text) {
        if (c == '"' || c == '\\') {
            escaped += '\\';
            escaped += c;
        } else if (c == '\n') {
            escaped += "\\n";
        } else if (static_cast<unsigned char>(c) >= 0x20) {
            escaped += c;
        }
    }
    return escaped;
}

constexpr std::string_view placeholderStart = "&key";

// Returns the length of the placeholder "&key<digits>&" at this position, or 0 if there is none.
size_t placeholderLength(const std::string& text, size_t start) {
    const size_t digits = start + placeholderStart.size();
    const size_t end = text.find_first_not_of("0123456789", digits);
    const bool isPlaceholder = end != std::string::npos && end > digits && text[end] == '&';
    return isPlaceholder ? end + 1 - start : 0;
}

// The table may contain the key with or without its two "&".
std::string replacementFor(const std::string& placeholder) {
    const std::string text = textOf(placeholder);
    return text.empty() ? textOf(placeholder.substr(1, placeholder.size() - 2)) : text;
}

// Replaces all placeholders once. Returns false if there were none.
bool replacePlaceholders(std::string& text) {
    std::string replaced;
    size_t copied = 0;  // the part of `text` that `replaced` already contains
    size_t start = text.find(placeholderStart);
    while (start != std::string::npos) {
        const size_t length = placeholderLength(text, start);
        if (length > 0) {
            replaced.append(text, copied, start - copied);
            replaced += escapedForJson(replacementFor(text.substr(start, length)));
            copied = start + length;
        }
        start = text.find(placeholderStart, start + std::max<size_t>(length, 1));
    }
    if (copied == 0) return false;
    text = replaced + text.substr(copied);
    return true;
}

// Only the lowest 8 bits count, so "300" is 44.
int colourChannel(const std::string& number) {
    const double value = std::atof(number.c_str());
    return value > 0 ? static_cast<int>(static_cast<uint32_t>(std::min(value, 4294967295.0)) & 255) : 0;
}

// Reads a colour such as "255,0,0". Returns white if the text has another format.
engine::Color3B colorFrom(const std::string& text) {
    const std::vector<std::string> parts = StringTools::splitString(text, ",");
    if (parts.size() != 3) return {};
    return {colourChannel(parts[0]), colourChannel(parts[1]), colourChannel(parts[2])};
}

}  // namespace

// The text of a placeholder may contain placeholders, too. The limit prevents endless loops.
std::string StringTools::convertJsonReplaceLanguage(const std::string& text) {
    constexpr int mostPasses = 8;
    std::string current = text;
    for (int pass = 0; pass < mostPasses; ++pass) {
        if (!replacePlaceholders(current)) break;
    }
    return current;
}

std::vector<std::string> StringTools::splitString(const std::string& text, const std::string& delimiter) {
    if (delimiter.empty()) return {text};
    std::vector<std::string> pieces;
    size_t start = 0, end = text.find(delimiter);
    while (end != std::string::npos) {
        pieces.push_back(text.substr(start, end - start));
        start = end + delimiter.size();
        end = text.find(delimiter, start);
    }
    pieces.push_back(text.substr(start));
    return pieces;
}

void StringTools::splitStr(const std::string& text, const std::string& separatorSet,
                           std::vector<std::string>* out) {
    size_t start = 0, end = text.find_first_of(separatorSet);
    while (end != std::string::npos) {
        out->push_back(text.substr(start, end - start));
        start = end + 1;
        end = text.find_first_of(separatorSet, start);
    }
    out->push_back(text.substr(start));
}

void StringTools::__replace(std::string& text, const std::string& from, const std::string& to) {
    if (from.empty()) return;
    size_t start = text.find(from);
    while (start != std::string::npos) {
        text.replace(start, from.size(), to);
        start = text.find(from, start + to.size());
    }
}

float StringTools::subValue(float value, float most, float length) {
    return value >= most ? length : length * value / most;
}

std::vector<RichData> StringTools::getRichTextItems(const std::string& text) {
    std::vector<RichData> items;
    JsonDocument document("rich text", text);
    for (Json row : document["data"].items()) {
        if (!row.isObject()) continue;
        RichData item;
        item.content = row["content"].text();
        __replace(item.content, "#", "\n");
        const bool isPicture =
            item.content.find(".png") != std::string::npos || item.content.find(".jpg") != std::string::npos;
        item.isText = !isPicture;
        item.color = colorFrom(row["color"].text());
        item.alpha = static_cast<float>(row["alpha"].real(1) * 255);
        item.underline = row["underline"].number() != 0;
        item.bold = row["bold"].number() != 0;
        item.italics = row["italics"].number() != 0;
        item.deleteline = row["deleteline"].number() != 0;
        items.push_back(std::move(item));
    }
    return items;
}
