#pragma once

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

// A folder among the temporary ones, gone with its owner.
class OwnFolder {
public:
    OwnFolder() : path(make()) {}
    ~OwnFolder() {
        std::error_code isLeft;  // a server may still be writing there
        std::filesystem::remove_all(path, isLeft);
    }
    OwnFolder(const OwnFolder&) = delete;
    OwnFolder& operator=(const OwnFolder&) = delete;

    const std::filesystem::path path;

    // The same without an owner.
    static std::filesystem::path make() {
        std::string name = (std::filesystem::temp_directory_path() / "pelmix-XXXXXX").string();
        if (!mkdtemp(name.data())) throw std::runtime_error("No folder can be made.");
        return name;
    }
};
