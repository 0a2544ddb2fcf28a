#pragma once

#include <string>

#include "Tools/TextTable.h"

// The texts in "languages.xml", with the keys "key1", "key2" and so on. These are nearly all texts of the
// game. The file is unpacked or downloaded before the login.
class MultiLanguageTools : public TextTable {
public:
    static MultiLanguageTools* getInstance();
    void readFromFile() override;
};

// Returns a text in the player's language.
inline std::string textOf(const std::string& key) {
    return MultiLanguageTools::getInstance()->ConvertByLanguage(key);
}
// Translates a text that is written in the code. Without a translation, the text stays as it is.
inline std::string translated(const std::string& words) {
    const std::string text = textOf(words);
    return text.empty() ? words : text;
}
