// Reads rich texts from JSON: {"data": [{"content": "Hello", "color": "255,0,0", "bold": 1}, ...]}.
#include <algorithm>
#include <cstdint>
#include <cstdlib>

#include "Parse/Json.h"
#include "Tools/StringTools.h"

namespace {

// Parses a number and returns its lowest 8 bits, so "300" becomes 44.
int colorChannel(const std::string& number) {
    const double value = std::atof(number.c_str());
    return value > 0 ? static_cast<int>(static_cast<uint32_t>(std::min(value, 4294967295.0)) & 255) : 0;
}

// Reads a colour such as "255,0,0". Returns white if the text has another format.
engine::Color3B colorFrom(const std::string& text) {
    const std::vector<std::string> parts = StringTools::splitString(text, ",");
    constexpr engine::Color3B white{255, 255, 255};
    if (parts.size() != 3) return white;
    return {colorChannel(parts[0]), colorChannel(parts[1]), colorChannel(parts[2])};
}

// An entry is a picture if its content is a file name.
bool isPicture(const std::string& content) {
    return content.find(".png") != std::string::npos || content.find(".jpg") != std::string::npos;
}

}  // namespace

std::vector<RichData> StringTools::getRichTextItems(const std::string& text) {
    std::vector<RichData> items;
    JsonDocument document("rich text", text);
    for (Json row : document["data"].items()) {
        if (!row.isObject()) continue;
        RichData item;
        item.content = row["content"].text();
        __replace(item.content, "#", "\n");  // "#" is a line break
        item.isText = !isPicture(item.content);
        item.color = colorFrom(row["color"].text());
        item.alpha = static_cast<float>(row["alpha"].real(1) * 255);  // opaque by default
        item.underline = row["underline"].number() != 0;
        item.bold = row["bold"].number() != 0;
        item.italics = row["italics"].number() != 0;
        item.deleteline = row["deleteline"].number() != 0;
        items.push_back(std::move(item));
    }
    return items;
}
