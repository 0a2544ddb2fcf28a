/*
 * Gives each test a fresh `CGameData`, an empty store in a folder of its own, a fixed random seed
 * and a clock that moves only when the test changes `now`. The constructor replaces the global
 * state and the destructor takes it down again.
 */
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "ProjectFile.h"
#include "engine/base/Clock.h"
#include "engine/base/Random.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"

// An empty game state, an empty key-value store and a clock that stands still.
class StateTest : public testing::Test {
protected:
    StateTest() {
        // The process id keeps test processes that run at the same time apart.
        folder = std::filesystem::temp_directory_path() / ("pelmix-state-" + std::to_string(::getpid()));
        std::filesystem::create_directories(folder);
        KeyValueStore::getInstance()->close();
        Files::setWritablePath(folder.string() + "/");
        Clock::use(&clock);
        Random::seed(1);
        CGameData::forget();
        data = CGameData::getInstance();
    }
    ~StateTest() override {
        CGameData::forget();
        // `clock` is a member and dies with the fixture, so the global pointer to it must go
        // first.
        Clock::use(nullptr);
        KeyValueStore::getInstance()->close();
        std::filesystem::remove_all(folder);
    }

    // What stands in a table of the game's content.
    static std::string table(const std::string& name) {
        // A file that cannot be opened gives an empty text.
        std::ifstream file(projectFile("build/pack/tables/" + name));
        return {std::istreambuf_iterator<char>(file), {}};
    }

    struct StoppedClock : Clock {
        int64_t microseconds() override { return now * 1000000; }
        int64_t now = 1600000000;
    } clock;
    std::filesystem::path folder;
    CGameData* data = nullptr;
};
