#pragma once

#include <fstream>
#include <string>

// A file that replaces the old one only when it is complete. If `finish` is not called or fails, the old file
// stays.
class NewFile {
public:
    static constexpr const char* ending = ".new";  // added to the name until the file is complete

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
