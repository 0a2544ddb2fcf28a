#pragma once

#include "Ear.h"
#include "engine/UiFixture.h"
#include "engine/audio/Audio.h"

// Plays sounds and records which of them have ended. "one.mp3" lasts about a second.
struct AudioFixture : UiTest {
    AudioFixture() { write("one.mp3", silentSecond()); }
    ~AudioFixture() override { engine::Audio::useSilence(); }

    int playAndRecordEnd(const std::string& name, bool isLoop = false) {
        const int id = engine::Audio::play(name, isLoop);
        engine::Audio::setFinishCallback(id, [this](int ended, const std::string& path) {
            EXPECT_TRUE(path.ends_with(".mp3"));
            ends.push_back(ended);
        });
        return id;
    }
    int loopAndRecordEnd(const std::string& name) { return playAndRecordEnd(name, /*isLoop=*/true); }

    std::vector<int> ends;  // ids of sounds
};
