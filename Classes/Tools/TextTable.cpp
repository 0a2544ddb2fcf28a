// Reads the texts of all languages from an XML file, and looks them up by their key.
#include "Tools/TextTable.h"

#include <tinyxml2.h>

#include "Prelude.h"
#include "Tools/StringTools.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"

namespace {

// Reads the texts of one language. A row without a key or a value inherits it from the row above.
std::map<std::string, std::string> readTexts(const tinyxml2::XMLElement& element) {
    std::map<std::string, std::string> texts;
    std::string key, value;
    for (const auto* row = element.FirstChildElement(); row; row = row->NextSiblingElement()) {
        if (const char* given = row->Attribute("key")) key = given;
        if (const char* given = row->Attribute("value")) value = given;
        texts.emplace(key, value);
    }
    return texts;
}

}  // namespace

void TextTable::read(const std::string& file) {
    table.clear();
    tinyxml2::XMLDocument document;
    std::string text = Files::read(file);
    const bool isValid = document.Parse(text.data(), text.size()) == tinyxml2::XML_SUCCESS;
    if (!isValid || !document.RootElement()) return log("there are no texts in %s", file.c_str());
    const auto* first = document.RootElement()->FirstChildElement();
    for (const auto* element = first; element; element = element->NextSiblingElement()) {
        const char* id = element->Attribute("id");
        table.emplace(id ? id : "", readTexts(*element));
    }
}

// --- Look-ups

// Returns the text in the current language, with real line breaks.
std::string TextTable::ConvertByLanguage(const std::string& key) {
    std::string text = ConvertByLanguage(language, key);
    checkName(text);
    return text;
}

// Returns the text exactly as it is in the file.
std::string TextTable::ConvertByLanguage(const std::string& wantedLanguage, const std::string& key) {
    auto texts = table.find(wantedLanguage);
    if (texts == table.end()) return "";
    auto found = texts->second.find(key);
    return found == texts->second.end() ? "" : found->second;
}

// Despite its name, replaces each backslash that is followed by an "n" with a line break.
void TextTable::checkName(std::string& text) {
    StringTools::__replace(text, "\\n", "\n");
}

// --- For apps that use the game as a library

// Removes everything that follows the last "}" of a JSON text.
std::string TextTable::proc(const std::string& text) {
    size_t brace = text.rfind('}');
    return brace == std::string::npos ? text : text.substr(0, brace + 1);
}

// Removes the last byte.
std::string TextTable::procLast(const std::string& text) {
    std::string shorter = text.substr(0, text.empty() ? 0 : text.size() - 1);
    if (shorter.empty()) log("error");
    return shorter;
}
