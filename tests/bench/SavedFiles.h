#pragma once

#include <string>
#include <vector>

#include "engine/io/Files.h"

// Remembers the folders in which the game looks for its files, and restores them at the end of a benchmark.
class SavedFiles {
public:
    SavedFiles() = default;
    ~SavedFiles() {
        engine::Files::setWritablePath(writablePath);
        engine::Files::setResourceRoots(resourceRoots);
        engine::Files::setSearchPaths(searchPaths);
    }
    SavedFiles(const SavedFiles&) = delete;
    SavedFiles& operator=(const SavedFiles&) = delete;

    const std::string writablePath = engine::Files::getWritablePath();
    const std::vector<std::string> resourceRoots = engine::Files::getResourceRoots();
    const std::vector<std::string> searchPaths = engine::Files::getSearchPaths();
};
