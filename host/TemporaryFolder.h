#pragma once

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

// A new folder in the system's folder for temporary files. The destructor deletes it with its contents.
class TemporaryFolder {
public:
    TemporaryFolder() : path(create()) {}
    ~TemporaryFolder() {
        std::error_code ignored;  // deleting fails if a server is still writing to the folder
        std::filesystem::remove_all(path, ignored);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::filesystem::path path;

    // Creates a temporary folder that the caller has to delete.
    static std::filesystem::path create() {
        std::string name = (std::filesystem::temp_directory_path() / "pelmix-XXXXXX").string();
        if (!mkdtemp(name.data())) throw std::runtime_error("Cannot create a temporary folder.");
        return name;
    }
};
