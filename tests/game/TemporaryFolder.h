/*
 * Points the game's writable path to a new folder for as long as the object lives, and deletes the
 * folder afterwards. The store is closed on both occasions, so that it does not keep a file of
 * another folder open.
 */
#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"

// A writable path of the test's own, gone with it.
class TemporaryFolder {
public:
    TemporaryFolder() {
        static int count = 0;
        // The process id separates processes, the counter separates objects within one.
        path = std::filesystem::temp_directory_path() /
               ("pelmix-" + std::to_string(getpid()) + "-" + std::to_string(++count));
        std::filesystem::create_directories(path);
        engine::KeyValueStore::getInstance()->close();
        engine::Files::setWritablePath(path);
    }
    ~TemporaryFolder() {
        engine::KeyValueStore::getInstance()->close();
        std::filesystem::remove_all(path);
    }
    // A copy would delete the same folder a second time.
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    void write(const std::string& name, const std::string& bytes) const {
        std::filesystem::create_directories((path / name).parent_path());
        // The temporary stream is closed at the end of this statement, so the bytes are written
        // before `forgetHits`.
        std::ofstream(path / name, std::ios::binary) << bytes;
        engine::Files::forgetHits();
    }

    std::filesystem::path path;
};
