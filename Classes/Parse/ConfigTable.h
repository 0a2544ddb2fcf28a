#pragma once

#include <string>

class Json;
class JsonDocument;

// The text of one configuration table. It is used like a string; asked for its values it is parsed, once,
// and stays so until another text takes its place.
class ConfigTable {
public:
    // The name stands in the log when the text does not parse.
    explicit ConfigTable(const char* name) : name(name) {}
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

    // The whole table; nothing when the text does not parse, which is logged with the asking function.
    // The values live as long as this text.
    Json json(const char* file = __builtin_FILE(), const char* function = __builtin_FUNCTION(),
              int line = __builtin_LINE()) const;

private:
    const char* name;
    std::string text;
    mutable const JsonDocument* parsed = nullptr;  // owned
};
