#pragma once

#include "Sounds.h"
#include "engine/UiFixture.h"
#include "engine/audio/Audio.h"

// Plays sounds and records which of them have ended. "one.mp3" lasts a second.
struct AudioFixture : UiTest {
    AudioFixture() { write("one.mp3", silentSecond()); }
    ~AudioFixture() override { engine::Audio::useSilence(); }

    int playAndRecordEnd(const std::string& name) { return recordEnd(engine::Audio::play(name)); }
    int loopAndRecordEnd(const std::string& name) { return recordEnd(loop(name)); }
    static int loop(const std::string& name) { return engine::Audio::play(name, /*isLoop=*/true); }

    std::vector<int> ends;  // ids of sounds

private:
    int recordEnd(int id) {
        engine::Audio::setFinishCallback(id, [this](int ended, const std::string& path) {
            EXPECT_TRUE(path.ends_with(".mp3"));
            ends.push_back(ended);
        });
        return id;
    }
};
