#pragma once

#include <gtest/gtest.h>

#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "ProjectFile.h"
#include "WritableFolder.h"
#include "engine/base/Clock.h"
#include "engine/base/Random.h"

// An empty game state, an empty key-value store and a stopped clock.
class StateTest : public testing::Test {
protected:
    StateTest() {
        Clock::use(&clock);
        Random::seed(1);
        CGameData::forget();
        data = CGameData::getInstance();
    }
    ~StateTest() override {
        CGameData::forget();
        Clock::use(nullptr);
    }

    // Returns the content of one of the game's tables.
    static std::string table(const std::string& name) {
        return contentOf(projectFile("build/pack/tables/" + name));
    }

    struct StoppedClock : Clock {
        int64_t microseconds() override { return now * 1000000; }
        int64_t now = 1600000000;
    } clock;
    const WritableFolder written;
    const std::filesystem::path& folder = written.path;
    CGameData* data = nullptr;
};
