#pragma once

#include <algorithm>
#include <filesystem>
#include <string>
#include <vector>

#include "ProjectFile.h"
#include "engine/base/Faults.h"
#include "engine/io/Files.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"

// The resource pack in build/pack, and an engine that loads its files but draws nothing. Deleting this object
// deletes the running scene and everything that has been loaded.
class Pack {
public:
    Pack() {
        open();
        engine::Faults::clear();
        engine::Director::getInstance()->setRenderer(engine::makeBlankRenderer());
    }
    ~Pack() {
        engine::Director::getInstance()->reset();
        engine::Director::getInstance()->setRenderer(nullptr);
        engine::Layouts::forget();
        engine::Spine::forget();
        engine::Faults::clear();
    }
    Pack(const Pack&) = delete;
    Pack& operator=(const Pack&) = delete;

    std::vector<std::string> files;  // their full paths

private:
    // Adds all folders of the pack to the search paths.
    void open() {
        const std::vector<std::string> roots{projectFile("build/pack/packaged/"),
                                             projectFile("build/pack/unpacked/")};
        std::vector<std::string> folders;
        for (const auto& root : roots) {
            for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
                (entry.is_directory() ? folders : files).push_back(entry.path().string());
            }
        }
        std::ranges::sort(files);
        engine::Files::setResourceRoots(roots);
        engine::Files::setSearchPaths(folders);
    }
};
