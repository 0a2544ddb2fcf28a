#pragma once

#include <string>

namespace engine {

// Small settings and large texts that survive the program. Each change is written at once and alone; a
// killed process loses nothing that was set. Without a writable path the values last as long as the program.
class KeyValueStore {
public:
    static KeyValueStore* getInstance();

    bool getBool(const std::string& key, bool missing = false);
    int getInt(const std::string& key, int missing = 0);
    std::string getString(const std::string& key, const std::string& missing = "");
    void setBool(const std::string& key, bool value);
    void setInt(const std::string& key, int value);
    void setString(const std::string& key, const std::string& value);
    void remove(const std::string& key);

    // Closes the file: the next use opens that of the present writable path.
    void close();

private:
    bool open();
    bool read(const std::string& key, std::string& value);
    void* database = nullptr;
};

}  // namespace engine
