#pragma once

#include <map>
#include <string>

// The texts of an XML file, by language and key:
//
//     <languages><language id="en"><text key="key7" value="Two\nlines"/></language></languages>
//
// The names of the elements do not matter. If a language or a key occurs twice, the first one counts. Unknown
// keys return "".
class TextTable {
public:
    virtual ~TextTable() = default;

    virtual void readFromFile() = 0;                        // replaces all texts
    std::string ConvertByLanguage(const std::string& key);  // in the current language, with line breaks
    std::string ConvertByLanguage(const std::string& language,
                                  const std::string& key);  // as it is in the file
    void setLanguage(const std::string& id) { language = id; }

    void checkName(std::string& text);              // replaces each "\n" with a line break
    std::string proc(const std::string& text);      // for library users: the text up to its last "}"
    std::string procLast(const std::string& text);  // for library users: removes the last byte

protected:
    void read(const std::string& file);

private:
    using Texts = std::map<std::string, std::string>;
    std::string language = "en";
    std::map<std::string, Texts> table;
};
