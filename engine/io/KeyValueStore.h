#pragma once

#include <map>
#include <optional>
#include <string>

namespace engine {

// Stores settings and longer texts in a file.
//
// Every change is written at once, so nothing is lost if the program is killed. If a value cannot be written,
// for example because the disk is full, it is kept in memory until the program ends. Values that were written
// before can still be read.
class KeyValueStore {
public:
    static KeyValueStore* getInstance();

    bool getBool(const std::string& key, bool missing = false);
    int getInt(const std::string& key, int missing = 0);
    std::string getString(const std::string& key, const std::string& missing = "");
    // These functions return false if the change could not be written to the file.
    bool setBool(const std::string& key, bool value);
    bool setInt(const std::string& key, int value);
    bool setString(const std::string& key, const std::string& value);
    bool remove(const std::string& key);

    // Closes the file. The next call of another function opens the file in the current writable path.
    void close();

private:
    using Value = std::optional<std::string>;  // empty if the key does not exist

    bool open();
    Value read(const std::string& key);
    bool write(const std::string& key, const Value& value);
    bool run(const char* command, const std::string& key, const Value& value, Value& output);
    int tryToRun(const char* command, const std::string& key, const Value& value, Value& output);

    void* database = nullptr;
    std::map<std::string, Value> unwritten;  // changes that could not be written
};

}  // namespace engine
