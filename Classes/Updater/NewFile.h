#pragma once

#include <fstream>
#include <string>

// A file that takes its place when it is whole. Whoever is stopped on the way, or finds the bytes damaged,
// leaves what stood there before.
class NewFile {
public:
    static constexpr const char* ending = ".new";  // until it is whole

    explicit NewFile(const std::string& path);
    ~NewFile();
    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    bool write(const char* bytes, size_t size);
    bool finish();

private:
    std::string path, unfinished;
    std::ofstream file;
};
