// Sounds without a sound device. They are silent but last as long as usual, because the game often waits for
// the end of a sound.
#include "AudioFixture.h"

using namespace engine;

namespace {

struct AudioTest : AudioFixture {
    // Converts seconds into steps, 60 to a second. The cast drops a fraction of a step, so 0.8
    // becomes 48 steps and 1.2 becomes 72.
    static void letPass(float seconds) { step(static_cast<int>(seconds * 60)); }

    // Periods in seconds. A sound that has just started still plays after `mostOfASound`.
    static constexpr float mostOfASound = 0.8f, restOfASound = 0.4f, wholeSound = 1.2f, severalSounds = 5;
};

TEST_F(AudioTest, OnlyASoundThatPlaysToItsEndCallsItsCallback) {
    const int sound = playAndRecordEnd("one.mp3");
    const int looped = loopAndRecordEnd("one.mp3");
    letPass(mostOfASound);
    EXPECT_EQ(Audio::state(sound), AudioState::Playing);
    letPass(severalSounds);
    // In these 5.8 seconds the looped sound has passed its end several times. The single entry
    // shows that going round does not count as an end.
    EXPECT_EQ(ends, std::vector<int>{sound});
    EXPECT_EQ(Audio::state(sound), AudioState::Unknown);
    EXPECT_TRUE(Audio::isLoop(looped));
    Audio::stop(looped);
    letPass(severalSounds);
    // Still one entry, so stopping a sound does not call its callback either.
    EXPECT_EQ(ends, std::vector<int>{sound});
}

TEST_F(AudioTest, APausedSoundContinuesLater) {
    const int sound = playAndRecordEnd("one.mp3");
    letPass(mostOfASound);
    Audio::pause(sound);
    // Far longer than the sound itself, which would have ended by now if the pause did not hold
    // it.
    letPass(severalSounds);
    EXPECT_EQ(Audio::state(sound), AudioState::Paused);
    EXPECT_TRUE(ends.empty());
    Audio::resume(sound);
    // 0.8 and 0.4 seconds make more than one second only if the position was kept. A sound that
    // began again from the start would still be playing.
    letPass(restOfASound);
    EXPECT_EQ(ends, std::vector<int>{sound});
}

TEST_F(AudioTest, AFinishCallbackMayStartAndStopOtherSounds) {
    int next = Audio::invalid;
    const int first = Audio::play("one.mp3");
    const int second = playAndRecordEnd("one.mp3");
    // Both sounds would end in the same `letPass`. This callback comes first and stops `second`
    // before its end is reported. `first` itself is not recorded in `ends`, because this callback
    // takes the place of a recording one.
    Audio::setFinishCallback(first, [&](int, const std::string& path) {
        Audio::stop(second);
        next = playAndRecordEnd(path);
    });
    letPass(wholeSound);
    EXPECT_TRUE(ends.empty());
    // `next` began when `first` ended, after about one second, so it has played for only about 0.2
    // seconds.
    EXPECT_EQ(Audio::state(next), AudioState::Playing);
    letPass(wholeSound);
    EXPECT_EQ(ends, std::vector<int>{next});
}

TEST_F(AudioTest, MissingAndUnsafeFilesAreReported) {
    EXPECT_EQ(Audio::play("none.mp3"), Audio::invalid);
    EXPECT_EQ(Audio::play("../one.mp3"), Audio::invalid) << "outside the game's folders";
    EXPECT_EQ(faults(), (std::vector<std::string>{"sound none.mp3", "sound ../one.mp3"}));
}

TEST_F(AudioTest, ACorruptSoundEndsAtOnce) {
    write("corrupt.mp3", "no sound at all");
    // Even a corrupt file gets an id. Its end has to come in a later step, because the callback is
    // set after `play` has returned.
    const int corrupt = playAndRecordEnd("corrupt.mp3");
    step(2);
    EXPECT_EQ(ends, std::vector<int>{corrupt}) << "the game does not wait for the end of this sound";
    EXPECT_EQ(faults().size(), 1u);
}

TEST_F(AudioTest, UnknownIdsAreIgnored) {
    for (const int id : {Audio::invalid, -999, 12345}) {
        Audio::pause(id);
        Audio::resume(id);
        Audio::setLoop(id, true);
        Audio::setVolume(id, 2);
        Audio::setCurrentTime(id, 1);
        Audio::stop(id);
        EXPECT_FALSE(Audio::isLoop(id));
        EXPECT_EQ(Audio::state(id), AudioState::Unknown);
    }
}

TEST_F(AudioTest, TheNumberOfSoundsIsLimited) {
    constexpr int enoughForAnyScreen = 24, tooMany = 1000;
    int sounds = 0;
    while (sounds < tooMany && loopAndRecordEnd("one.mp3") != Audio::invalid) ++sounds;
    EXPECT_GE(sounds, enoughForAnyScreen);
    // Without a limit the loop stops at 1000 and this check fails.
    EXPECT_LT(sounds, tooMany);
}

}  // namespace
