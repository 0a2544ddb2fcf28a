/*
 * Directs the engine's files to a temporary folder and closes the key-value store before and after
 * its use.
 */
#pragma once

#include "TestFolder.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"

// The folder that the game writes to during a test.
class WritableFolder : public TestFolder {
public:
    WritableFolder() {
        engine::KeyValueStore::getInstance()->close();
        engine::Files::setWritablePath(path);
    }
    ~WritableFolder() { engine::KeyValueStore::getInstance()->close(); }

    // Hides the function of the base class, which would write without the refresh.
    void write(const std::string& name, const std::string& bytes) const {
        TestFolder::write(name, bytes);
        engine::Files::refresh();
    }
};
