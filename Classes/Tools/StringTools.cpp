#include "Tools/StringTools.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>

#include "Parse/Json.h"
#include "Tools/MultiLanguageTools.h"

namespace {

// A text that replaces a placeholder may contain placeholders, too. The limit prevents endless loops.
constexpr int replacementPasses = 8;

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

// Returns the length of the placeholder "&key<digits>&" at this position, or 0 if there is none.
size_t placeholderAt(const std::string& text, size_t at) {
    if (text.compare(at, 4, "&key") != 0) return 0;
    size_t end = at + 4;
    while (end < text.size() && std::isdigit(static_cast<unsigned char>(text[end]))) ++end;
    return end > at + 4 && end < text.size() && text[end] == '&' ? end + 1 - at : 0;
}

std::string replacementFor(const std::string& placeholder) {
    const std::string text = textOf(placeholder);
    return text.empty() ? textOf(placeholder.substr(1, placeholder.size() - 2)) : text;
}

// Reads a colour such as "255,0,0". Returns white if the text has another format.
engine::Color3B colorFrom(const std::string& text) {
    std::vector<std::string> parts;
    StringTools::splitStr(text, ",", &parts);
    if (parts.size() != 3) return {};
    auto channel = [&](size_t i) {
        double value = std::atof(parts[i].c_str());
        return value > 0 ? static_cast<int>(static_cast<uint32_t>(std::min(value, 4294967295.0)) & 255) : 0;
    };
    return {channel(0), channel(1), channel(2)};
}

}  // namespace

std::string StringTools::convertJsonReplaceLanguage(const std::string& text) {
    std::string current = text;
    for (int pass = 0; pass < replacementPasses; ++pass) {
        std::string next;
        size_t copied = 0;
        for (size_t at = current.find("&key"); at != std::string::npos; at = current.find("&key", at)) {
            size_t length = placeholderAt(current, at);
            if (length == 0) {
                ++at;
                continue;
            }
            next.append(current, copied, at - copied);
            next += escapedForJson(replacementFor(current.substr(at, length)));
            copied = at += length;
        }
        if (copied == 0) break;
        next.append(current, copied);
        current = std::move(next);
    }
    return current;
}

std::vector<std::string> StringTools::splitString(const std::string& text, const std::string& delimiter) {
    std::vector<std::string> pieces;
    size_t start = 0;
    for (size_t end; !delimiter.empty() && (end = text.find(delimiter, start)) != std::string::npos;
         start = end + delimiter.size()) {
        pieces.push_back(text.substr(start, end - start));
    }
    pieces.push_back(text.substr(start));
    return pieces;
}

void StringTools::splitStr(const std::string& text, const std::string& separatorSet,
                           std::vector<std::string>* out) {
    size_t start = 0;
    for (size_t end; (end = text.find_first_of(separatorSet, start)) != std::string::npos; start = end + 1) {
        out->push_back(text.substr(start, end - start));
    }
    out->push_back(text.substr(start));
}

void StringTools::__replace(std::string& text, const std::string& from, const std::string& to) {
    for (size_t at = 0; !from.empty() && (at = text.find(from, at)) != std::string::npos; at += to.size()) {
        text.replace(at, from.size(), to);
    }
}

float StringTools::subValue(float a, float b, float c) {
    return a >= b ? c : c * a / b;
}

std::vector<RichData> StringTools::getRichTextItems(const std::string& text) {
    std::vector<RichData> items;
    JsonDocument document("rich text", text);
    for (Json row : document["data"].items()) {
        if (!row.isObject()) continue;
        RichData item;
        item.content = row["content"].text();
        __replace(item.content, "#", "\n");
        item.isText =
            item.content.find(".png") == std::string::npos && item.content.find(".jpg") == std::string::npos;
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
