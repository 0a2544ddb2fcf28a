// Sounds on a sound device. SDL's dummy driver replaces the device: it takes the samples in real time and
// throws them away. The tests look into SDL's mixer to see what it plays.
#include <SDL.h>
#include <SDL_mixer.h>

#include "AudioFixture.h"

using namespace engine;

namespace {

struct SpeakersTest : AudioFixture {
    SpeakersTest() {
        SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
        Audio::useSpeakers();
    }

    static constexpr float nearEnd = 0.9f;  // seconds; "one.mp3" lasts one second
    static constexpr int allChannels = -1;  // for the mixer

    // Waits until this many sounds have ended, but at most ten seconds.
    void waitForEnds(size_t count) {
        for (int i = 0; i < 1000 && ends.size() < count; ++i) {
            SDL_Delay(10);
            step();
        }
    }
};

TEST_F(SpeakersTest, SoundsEndWhenTheDeviceHasPlayedThem) {
    const int first = playAndRecordEnd("one.mp3");
    const int paused = playAndRecordEnd("one.mp3");
    const int looped = loopAndRecordEnd("one.mp3");
    Audio::pause(paused);
    Audio::setCurrentTime(paused, nearEnd);
    waitForEnds(1);
    EXPECT_EQ(ends, std::vector<int>{first});
    EXPECT_EQ(Audio::state(paused), AudioState::Paused);
    Audio::resume(paused);
    waitForEnds(2);
    EXPECT_EQ(ends, (std::vector<int>{first, paused}));
    EXPECT_EQ(Audio::state(looped), AudioState::Playing);
}

TEST_F(SpeakersTest, ACorruptFileIsNotPlayed) {
    write("corrupt.mp3", "no sound at all");
    EXPECT_EQ(Audio::play("corrupt.mp3"), Audio::invalid) << "the mixer refuses the file";
}

// A sound that starts in the middle needs only its remaining samples, but a loop needs all of them.
TEST_F(SpeakersTest, SkippingAheadDoesNotShortenALoop) {
    const auto bytesToPlay = [] { return Mix_GetChunk(/*channel=*/0)->alen; };
    const int looped = loop("one.mp3");
    const Uint32 wholeSound = bytesToPlay();
    Audio::setCurrentTime(looped, nearEnd);
    EXPECT_EQ(bytesToPlay(), wholeSound);
    Audio::setLoop(looped, false);
    EXPECT_LT(bytesToPlay(), wholeSound / 5);
}

TEST_F(SpeakersTest, TheEndOfASoundIsReportedEvenIfTheNextOneUsesItsChannel) {
    const int first = playAndRecordEnd("one.mp3");
    Audio::setCurrentTime(first, nearEnd);
    // Runs no frames, so the game notices the end of the first sound only after the next one has started.
    for (int i = 0; i < 1000 && Mix_Playing(allChannels) > 0; ++i) SDL_Delay(10);
    const int next = playAndRecordEnd("one.mp3");
    step();
    EXPECT_EQ(ends, std::vector<int>{first});
    EXPECT_EQ(Audio::state(next), AudioState::Playing);
}

// Long files are music. The mixer decodes music while it plays, to save memory, but it can do so for only one
// file at a time. Short sounds are decoded as a whole, and each of them plays on a channel.
struct MusicTest : SpeakersTest {
    MusicTest() {
        constexpr int seconds = 26;  // longer than any sound
        std::string piece;
        for (int i = 0; i < seconds; ++i) piece += silentSecond();
        write("hub.mp3", piece);
        write("battle.mp3", piece);
    }
    void TearDown() override { EXPECT_EQ(Mix_Playing(allChannels), 0) << "a channel plays music"; }
};

TEST_F(MusicTest, APhoneCallCanPauseMusicAndSounds) {
    const int music = loop("hub.mp3");
    const int sound = loop("one.mp3");
    Audio::pause(music);
    Audio::pause(sound);
    EXPECT_TRUE(Mix_PausedMusic());
    EXPECT_EQ(Mix_Paused(allChannels), 1);
    Audio::stop(sound);  // `TearDown` expects empty channels
}

TEST_F(MusicTest, StoppingAPausedPieceDoesNotStopTheCurrentOne) {
    const int hub = loop("hub.mp3");
    Audio::pause(hub);
    loop("battle.mp3");
    EXPECT_TRUE(Mix_PlayingMusic());
    Audio::stop(hub);
    EXPECT_TRUE(Mix_PlayingMusic());
}

TEST_F(MusicTest, PausedMusicResumesWhereItStopped) {
    constexpr float position = 5;  // seconds
    const int battle = loopAndRecordEnd("battle.mp3");
    const int hub = loopAndRecordEnd("hub.mp3");
    Audio::setCurrentTime(hub, position);
    Audio::pause(hub);
    Audio::resume(battle);  // replaces the other piece, because the mixer plays only one at a time
    Audio::pause(battle);
    Audio::resume(hub);
    EXPECT_FALSE(Mix_PausedMusic());
    EXPECT_NEAR(Mix_GetMusicPosition(nullptr), position, 0.5);
    EXPECT_TRUE(ends.empty());
}

}  // namespace
