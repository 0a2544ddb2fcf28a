#pragma once

#include <map>
#include <string>

// The texts that the player reads, by language and key, from one XML file:
//
//     <languages><language id="en"><text key="key7" value="Two\nlines"/></language></languages>
//
// Element names do not matter. The first language of an id and the first text of a key win. A key without
// a text gives "".
class TextTable {
public:
    virtual ~TextTable() = default;

    virtual void readFromFile() = 0;                        // replaces what was read before
    std::string ConvertByLanguage(const std::string& key);  // in the current language, line breaks made real
    std::string ConvertByLanguage(const std::string& language, const std::string& key);  // as it is stored
    void setLanguage(const std::string& id) { language = id; }

    void checkName(std::string& text);              // a written "\n" becomes a line break
    std::string proc(const std::string& text);      // up to its last "}"
    std::string procLast(const std::string& text);  // without its last character

protected:
    void read(const std::string& file);

private:
    using Texts = std::map<std::string, std::string>;
    std::string language = "en";
    std::map<std::string, Texts> table;
};
