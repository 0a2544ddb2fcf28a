#pragma once

#include <map>
#include <optional>
#include <string>

struct sqlite3;

namespace engine {

// Stores settings and longer texts in a file.
//
// Every change is written at once, so nothing is lost if the program is killed. If a value cannot be written,
// for example because the disk is full, it is kept in memory until `close` is called. All other values can
// still be read.
class KeyValueStore {
public:
    static KeyValueStore* getInstance();

    bool has(const std::string& key);
    // `fallback` is returned only if the key does not exist, not if the stored value is 0 or `false`.
    bool getBool(const std::string& key, bool fallback = false);
    int getInt(const std::string& key, int fallback = 0);
    std::string getString(const std::string& key, const std::string& fallback = "");
    // These functions return false if the change could not be written to the file.
    bool setBool(const std::string& key, bool value);
    bool setInt(const std::string& key, int value);
    bool setString(const std::string& key, const std::string& value);
    bool remove(const std::string& key);

    // Closes the file. The next call to another function opens the file in the current writable path.
    void close();

private:
    using Value = std::optional<std::string>;  // empty if the key does not exist

    bool open();
    void closeFile();
    Value read(const std::string& key);
    bool write(const std::string& key, const Value& value);
    struct Result {
        int code;   // of the database library
        Value row;  // the value that was read, if any
    };
    // Both run an SQL command with the key and value as its parameters.
    Result run(const char* command, const std::string& key, const Value& value);
    Result tryToRun(const char* command, const std::string& key, const Value& value);

    sqlite3* database = nullptr;             // null if the file is not open
    std::map<std::string, Value> unwritten;  // changes that could not be written
};

}  // namespace engine
