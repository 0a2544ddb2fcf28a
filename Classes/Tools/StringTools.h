#pragma once

#include <string>
#include <vector>

#include "Tools/RichData.h"

// Replaces placeholders, splits strings, and reads rich text.
class StringTools {
public:
    // Replaces placeholders in a server reply, such as "&key12&", with texts in the player's language.
    static std::string convertJsonReplaceLanguage(const std::string& text);

    static std::vector<std::string> splitString(const std::string& text, const std::string& delimiter);
    // Splits a string at every character that is in the set, and appends the parts to `out`.
    static void splitStr(const std::string& text, const std::string& separatorSet,
                         std::vector<std::string>* out);
    static void __replace(std::string& text, const std::string& from, const std::string& to);

    // Returns the length of a progress bar: `length * value / most`, but never more than `length`.
    static float subValue(float value, float most, float length);
    static std::vector<RichData> getRichTextItems(const std::string& text);
};
