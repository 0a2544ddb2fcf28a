// Replaces placeholders such as "&key12&" in server replies with texts in the player's language.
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

constexpr std::string_view placeholderStart = "&key";

// Returns the length of the placeholder "&key<digits>&" at this position, or 0 if there is none.
size_t placeholderLength(const std::string& text, size_t start) {
    const size_t digits = start + placeholderStart.size();
    const size_t end = text.find_first_not_of("0123456789", digits);
    const bool isPlaceholder = end != std::string::npos && end > digits && text[end] == '&';
    return isPlaceholder ? end + 1 - start : 0;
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
    size_t copied = 0;  // the part of `text` that `replaced` already contains
    size_t start = text.find(placeholderStart);
    while (start != std::string::npos) {
        size_t searchFrom = start + placeholderStart.size();
        const size_t length = placeholderLength(text, start);
        if (length > 0) {
            replaced.append(text, copied, start - copied);
            replaced += escapedForJson(replacementFor(text.substr(start, length)));
            copied = start + length;
            searchFrom = copied;
        }
        start = text.find(placeholderStart, searchFrom);
    }
    text = replaced + text.substr(copied);
    return copied > 0;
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
