#pragma once

#include <map>
#include <optional>
#include <string>

namespace engine {

// Small settings and large texts that survive the program. Each change is written at once and alone; a
// killed process loses nothing that was set. What cannot be written, on a full disk or without a writable
// path, lasts as long as the program; what was written before is still read there.
class KeyValueStore {
public:
    static KeyValueStore* getInstance();

    bool getBool(const std::string& key, bool missing = false);
    int getInt(const std::string& key, int missing = 0);
    std::string getString(const std::string& key, const std::string& missing = "");
    // Each tells whether the change has been written.
    bool setBool(const std::string& key, bool value);
    bool setInt(const std::string& key, int value);
    bool setString(const std::string& key, const std::string& value);
    bool remove(const std::string& key);

    // Closes the file: the next use opens that of the present writable path.
    void close();

private:
    using Value = std::optional<std::string>;  // none: there is no such key

    bool open();
    Value read(const std::string& key);
    bool write(const std::string& key, const Value& value);
    bool run(const char* command, const std::string& key, const Value& value, Value& answer);
    int tryToRun(const char* command, const std::string& key, const Value& value, Value& answer);

    void* database = nullptr;
    std::map<std::string, Value> unwritten;
};

}  // namespace engine
