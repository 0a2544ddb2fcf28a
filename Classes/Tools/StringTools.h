#pragma once

#include <string>
#include <vector>

#include "Tools/RichData.h"

// Small helpers for texts.
class StringTools {
public:
    // Puts the player's language into the text of a server reply.
    static std::string convertJsonReplaceLanguage(const std::string& text);

    static std::vector<std::string> splitString(const std::string& text, const std::string& delimiter);
    // Cuts at any character of the set and appends the pieces.
    static void splitStr(const std::string& text, const std::string& separatorSet,
                         std::vector<std::string>* out);
    static void __replace(std::string& text, const std::string& from, const std::string& to);

    static float subValue(float a, float b, float c);  // c * a / b, at most c
    static std::vector<RichData> getRichTextItems(const std::string& text);
};
