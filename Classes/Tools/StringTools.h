#pragma once

#include <string>
#include <vector>

#include "Tools/RichData.h"

// Helpers for texts.
class StringTools {
public:
    // Replaces placeholders in a server reply, such as "&key12&", with texts in the player's language.
    static std::string convertJsonReplaceLanguage(const std::string& text);

    static std::vector<std::string> splitString(const std::string& text, const std::string& delimiter);
    // Splits a text at every character that is in the set, and appends the parts to `out`.
    static void splitStr(const std::string& text, const std::string& separatorSet,
                         std::vector<std::string>* out);
    static void __replace(std::string& text, const std::string& from, const std::string& to);

    static float subValue(float a, float b, float c);  // c * a / b, at most c
    static std::vector<RichData> getRichTextItems(const std::string& text);
};
