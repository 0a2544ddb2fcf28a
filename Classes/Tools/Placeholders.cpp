// Replaces placeholders such as "&key12&" in server replies with texts in the player's language.
#include <algorithm>
#include <string_view>

#include "Tools/MultiLanguageTools.h"
#include "Tools/StringTools.h"

namespace {

// Returns the text as it must be inside a JSON string: with `"`, `\` and line breaks escaped, and without
// other control characters.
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

// Returns the length of the placeholder "&key<digits>&" with which the text starts, or 0 if there is none.
size_t placeholderLength(std::string_view text) {
    constexpr std::string_view start = "&key";
    if (!text.starts_with(start)) return 0;
    const size_t end = text.find_first_not_of("0123456789", start.size());
    const bool isPlaceholder = end != text.npos && end > start.size() && text[end] == '&';
    return isPlaceholder ? end + 1 : 0;
}

// The table may contain the key with or without its two "&". An unknown placeholder is replaced with "".
std::string replacementFor(const std::string& placeholder) {
    const std::string text = textOf(placeholder);
    return text.empty() ? textOf(placeholder.substr(1, placeholder.size() - 2)) : text;
}

// Replaces all placeholders in a single pass. Placeholders in the inserted texts remain. Returns false if
// there were none.
bool replacePlaceholders(std::string& text) {
    std::string replaced;
    bool hasPlaceholder = false;
    std::string_view rest = text;
    while (!rest.empty()) {
        const size_t length = placeholderLength(rest);
        if (length > 0) {
            hasPlaceholder = true;
            replaced += escapedForJson(replacementFor(std::string(rest.substr(0, length))));
            rest.remove_prefix(length);
        } else {
            const size_t untilNext = std::min(rest.find('&', 1), rest.size());
            replaced += rest.substr(0, untilNext);
            rest.remove_prefix(untilNext);
        }
    }
    text = replaced;
    return hasPlaceholder;
}

}  // namespace

// The text of a placeholder may contain placeholders, too, so this needs several passes. Their limit prevents
// endless loops.
std::string StringTools::convertJsonReplaceLanguage(const std::string& text) {
    constexpr int mostPasses = 8;
    std::string current = text;
    for (int pass = 0; pass < mostPasses; ++pass) {
        if (!replacePlaceholders(current)) break;
    }
    return current;
}
