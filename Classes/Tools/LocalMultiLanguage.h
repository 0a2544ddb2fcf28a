#pragma once

#include <map>
#include <string>

// The texts that the player reads, by key and language: those of the packaged
// "locallanguages.xml", which are there before anything was downloaded. Keys are "key_L1" and so on.
//
// A key without a text gives "".
class LocalMultiLanguage {
public:
    static LocalMultiLanguage* getInstance();

    void readFromFile();  // replaces what was read before
    std::string ConvertByLanguage(const std::string& key);
    std::string ConvertByLanguage(const std::string& language, const std::string& key);
    void setLanguage(const std::string& id);

    void checkName(std::string& text);  // a written "\\n" becomes a line break
    std::string proc(const std::string& text);
    std::string procLast(const std::string& text);

private:
    std::string language = "en";
    std::map<std::string, std::map<std::string, std::string>> table;
};
