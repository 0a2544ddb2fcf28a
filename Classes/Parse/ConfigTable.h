#pragma once

#include <memory>
#include <string>

class Json;
class JsonDocument;

// The JSON text of a configuration table. It can be used like a string. `json` parses the text on the first
// call and keeps the result until the text changes.
class ConfigTable {
public:
    // `name` identifies the table in log messages about invalid text.
    explicit ConfigTable(const char* name);
    ~ConfigTable();
    ConfigTable(const ConfigTable&) = delete;
    ConfigTable& operator=(const ConfigTable&) = delete;

    ConfigTable& operator=(std::string newText);
    ConfigTable& operator=(const char* newText) { return *this = std::string(newText); }
    operator const std::string&() const { return text; }
    const std::string& str() const { return text; }
    bool empty() const { return text.empty(); }
    size_t size() const { return text.size(); }
    void clear() { *this = std::string(); }

    // Returns the whole table. If the text is invalid, returns an empty value and logs the caller. Do not use
    // a value after the text has changed.
    Json json(const char* file = __builtin_FILE(), const char* function = __builtin_FUNCTION(),
              int line = __builtin_LINE()) const;

private:
    const char* name;
    std::string text;
    mutable std::unique_ptr<const JsonDocument> parsed;
};
