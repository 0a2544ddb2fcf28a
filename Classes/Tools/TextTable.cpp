#include "Tools/TextTable.h"

#include <tinyxml2.h>

#include "Prelude.h"
#include "Tools/StringTools.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"

void TextTable::read(const std::string& file) {
    table.clear();
    tinyxml2::XMLDocument document;
    std::string text = Files::read(file);
    if (document.Parse(text.data(), text.size()) != tinyxml2::XML_SUCCESS || !document.RootElement()) return;
    const auto* element = document.RootElement()->FirstChildElement();
    for (; element; element = element->NextSiblingElement()) {
        Texts texts;
        // If an element has no key or no value, it uses that of the element before it.
        std::string key, value;
        for (const auto* row = element->FirstChildElement(); row; row = row->NextSiblingElement()) {
            if (const char* given = row->Attribute("key")) key = given;
            if (const char* given = row->Attribute("value")) value = given;
            texts.emplace(key, value);
        }
        const char* id = element->Attribute("id");
        table.emplace(id ? id : "", std::move(texts));
    }
}

std::string TextTable::ConvertByLanguage(const std::string& key) {
    std::string text = ConvertByLanguage(language, key);
    checkName(text);
    return text;
}

std::string TextTable::ConvertByLanguage(const std::string& id, const std::string& key) {
    auto texts = table.find(id);
    if (texts == table.end()) return "";
    auto text = texts->second.find(key);
    return text == texts->second.end() ? "" : text->second;
}

void TextTable::checkName(std::string& text) {
    StringTools::__replace(text, "\\n", "\n");
}

std::string TextTable::proc(const std::string& text) {
    size_t brace = text.rfind('}');
    return brace == std::string::npos ? text : text.substr(0, brace + 1);
}

std::string TextTable::procLast(const std::string& text) {
    std::string shorter = text.substr(0, text.empty() ? 0 : text.size() - 1);
    if (shorter.empty()) log("error");
    return shorter;
}
