#pragma once

#include <string>

#include "host/OwnFolder.h"

// A folder for the files that a test writes itself.
class TestFolder : public OwnFolder {
public:
    // With the folders on its way.
    void write(const std::string& name, const std::string& bytes) const;
};

// "" when there is no such file.
std::string contentOf(const std::filesystem::path& file);
