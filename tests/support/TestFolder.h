#pragma once

#include <string>

#include "host/TemporaryFolder.h"

// A temporary folder for a test's files.
class TestFolder : public TemporaryFolder {
public:
    // Creates missing folders, too.
    void write(const std::string& name, const std::string& bytes) const;
};

// Returns "" if the file does not exist.
std::string contentOf(const std::filesystem::path& file);
