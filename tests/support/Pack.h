#pragma once

#include <algorithm>
#include <filesystem>
#include <string>
#include <vector>

#include "ProjectFile.h"
#include "engine/io/Files.h"

// Adds all folders of the resource pack in build/pack to the search paths. Returns the full paths of its
// files.
inline std::vector<std::string> openPack() {
    const std::vector<std::string> roots{projectFile("build/pack/packaged/"),
                                         projectFile("build/pack/unpacked/")};
    std::vector<std::string> folders, files;
    for (const auto& root : roots) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
            (entry.is_directory() ? folders : files).push_back(entry.path().string());
        }
    }
    std::ranges::sort(files);
    engine::Files::setResourceRoots(roots);
    engine::Files::setSearchPaths(folders);
    return files;
}
