/*
 * Parses configuration text on demand; each assignment drops the parsed document, and the next
 * read builds another.
 */
#include "Parse/ConfigTable.h"

#include <utility>

#include "Parse/Json.h"
#include "engine/base/Log.h"

ConfigTable::ConfigTable(const char* name) : name(name) {}

ConfigTable::~ConfigTable() = default;

ConfigTable& ConfigTable::operator=(std::string newText) {
    text = std::move(newText);
    parsed.reset();
    return *this;
}

Json ConfigTable::json(const char* file, const char* function, int line) const {
    // An invalid document is kept too, so only the first caller per text is logged.
    if (!parsed) {
        parsed = std::make_unique<JsonDocument>(name, text);
        if (!parsed->isValid()) engine::log("%s function:%s line:%d", file, function, line);
    }
    return parsed->root();
}
