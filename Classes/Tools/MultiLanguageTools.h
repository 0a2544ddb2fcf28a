#pragma once

#include <string>

#include "Tools/TextTable.h"

// The texts of the downloaded "languages.xml", which nearly everything takes its words from. Keys are
// "key1" and so on.
class MultiLanguageTools : public TextTable {
public:
    static MultiLanguageTools* getInstance();
    void readFromFile() override;
};

// Texts of the player's language, by key.
inline std::string textOf(const std::string& key) {
    return MultiLanguageTools::getInstance()->ConvertByLanguage(key);
}
// Words that stand in the code: as the player's language has them, else as they are.
inline std::string translated(const std::string& words) {
    const std::string text = textOf(words);
    return text.empty() ? words : text;
}
