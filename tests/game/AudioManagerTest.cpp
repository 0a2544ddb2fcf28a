/*
 * Plays music and sounds through the one `AudioManager` and checks which of them run, pause or get
 * skipped. The tests read the ids that the manager keeps in `music` and `sounds` and ask `Audio`
 * for their state, or count starts with `heard`. `Director::step` moves time on: a step of 0 only
 * begins a new frame, a longer one lets a sound end.
 */
#include "Tools/AudioManager.h"

#include <gtest/gtest.h>

#include "Sounds.h"
#include "WritableFolder.h"
#include "engine/audio/Audio.h"
#include "engine/scene/Director.h"

using namespace engine;

namespace {

// Runs without a sound card. Each file contains about one second of silence.
class AudioManagerTest : public testing::Test {
protected:
    AudioManagerTest() {
        for (const char* name : {"hub.mp3", "battle.mp3", "drop.mp3"}) {
            folder.write("Music/" + std::string(name), sound);
        }
    }
    // The manager is a singleton and outlives the test, so ids left in it would reach the next
    // one. This body runs before the members are destroyed, so the playing stops while `folder`
    // still exists.
    ~AudioManagerTest() override {
        audio.StopAllAudio();
        audio.sounds.clear();
        Audio::stopAll();
    }

    // The manager files music under its full path. A track without an entry, such as one that was
    // never started, gives `Unknown`.
    AudioState stateOf(const std::string& name) const {
        auto found = audio.music.find(Files::getWritablePath() + "Music/" + name);
        return found == audio.music.end() ? AudioState::Unknown : Audio::state(found->second);
    }

    const std::string sound = silentSecond();
    WritableFolder folder;
    AudioManager& audio = *AudioManager::getInstance();
};

TEST_F(AudioManagerTest, StartingAnotherTrackPausesTheFirst) {
    audio.PlayBackgroundMusic("hub.mp3");
    audio.PlayBackgroundMusic("battle.mp3");
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Paused);
    EXPECT_EQ(stateOf("battle.mp3"), AudioState::Playing);
    EXPECT_TRUE(Audio::isLoop(audio.getTargetAudioID(audio.getAudioCurrentPath())));

    audio.PlayBackgroundMusic("hub.mp3");
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Playing);
    EXPECT_EQ(stateOf("battle.mp3"), AudioState::Paused);

    // The app goes to the background and comes back.
    audio.PauseAllAudio();
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Paused);
    // Only the current track may resume. If all paused tracks did, both would play at once.
    audio.ResumeAllAudio();
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Playing);
    EXPECT_EQ(stateOf("battle.mp3"), AudioState::Paused);

    constexpr int notPlaying = -999;
    audio.StopOneAudio("hub.mp3");
    EXPECT_EQ(audio.getTargetAudioID(audio.getAudioCurrentPath()), notPlaying);
    audio.PlayBackgroundMusic("hub.mp3");
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Playing);
}

TEST_F(AudioManagerTest, SwitchingMusicOnPlaysTheLastRequestedTrack) {
    audio.PlayBackgroundMusic("hub.mp3");
    audio.setAudioMusicState(false);
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Paused);
    // While music is off, a request starts nothing, but it still changes the current path, which
    // is what plays later.
    audio.PlayBackgroundMusic("battle.mp3");
    audio.ResumeAllAudio();
    EXPECT_EQ(stateOf("battle.mp3"), AudioState::Unknown);
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Paused);
    audio.setAudioMusicState(true);
    audio.PlayBackgroundMusicSimple(audio.getAudioCurrentPath());
    EXPECT_EQ(stateOf("battle.mp3"), AudioState::Playing);
}

// A phone can keep the process when the game ends, and with it the list of sounds that were playing.
TEST_F(AudioManagerTest, SoundsPlayAgainAfterARestartInTheSameProcess) {
    for (int launch = 1; launch <= 2; ++launch) {
        // `PlaySound` with `true` skips a sound that is listed as still playing. Without a fresh
        // start, an entry from the first launch would keep "drop.mp3" silent in the second.
        audio.beginLaunch();
        audio.PlayBackgroundMusic("hub.mp3");
        audio.PlaySound("drop.mp3", true);
        EXPECT_EQ(heard("hub.mp3") + heard("drop.mp3"), 2) << launch;
        Audio::useSilence();
        Director::getInstance()->step(0);
    }
}

TEST_F(AudioManagerTest, MusicThatCouldNotStartCanBeStartedLater) {
    audio.PlayBackgroundMusic("late.mp3");  // the file does not exist yet
    folder.write("Music/late.mp3", sound);
    // The failed first try must not leave an entry that blocks this one. The third call finds the
    // track playing and must leave it so.
    audio.PlayBackgroundMusic("late.mp3");
    audio.PlayBackgroundMusic("late.mp3");
    EXPECT_EQ(stateOf("late.mp3"), AudioState::Playing);
}

TEST_F(AudioManagerTest, ASoundCanBeSkippedWhileItIsStillPlaying) {
    constexpr bool withoutOverlap = true;
    audio.PlaySound("drop.mp3", withoutOverlap);
    // A sound starts only once per frame, so without a new frame the next call would be skipped
    // for that reason and not for the overlap.
    Director::getInstance()->step(0);
    audio.PlaySound("drop.mp3", withoutOverlap);
    audio.PlaySound("missing.mp3", withoutOverlap);
    EXPECT_EQ(audio.sounds.size(), 1u);
    const int firstId = audio.sounds.begin()->second;
    // The file lasts about one second, so after 1.1 seconds its entry has to be gone.
    Director::getInstance()->step(1.1f);
    EXPECT_TRUE(audio.sounds.empty()) << "The sound is over.";
    audio.PlaySound("drop.mp3", withoutOverlap);
    // A higher id proves that the sound was started anew.
    EXPECT_GT(audio.sounds.begin()->second, firstId);
}

TEST_F(AudioManagerTest, SwitchedOffSoundsDoNotPlay) {
    audio.setAudioSoundState(false);
    audio.PlaySound("drop.mp3", true);
    EXPECT_TRUE(audio.sounds.empty());
}

TEST_F(AudioManagerTest, ASoundStartsOnlyOncePerFrame) {
    for (int i = 0; i < 3; ++i) audio.PlaySound("drop.mp3", false);
    EXPECT_EQ(heard("drop.mp3"), 1);
    Director::getInstance()->step(0);
    audio.PlaySound("drop.mp3", false);
    EXPECT_EQ(heard("drop.mp3"), 2) << "Sounds of two frames can overlap.";
}

TEST_F(AudioManagerTest, OnlyMusicAndSoundsAreOnByDefault) {
    EXPECT_TRUE(audio.getAudioMusicState());
    EXPECT_TRUE(audio.getAudioSoundState());
    EXPECT_FALSE(audio.getAudioVibrateState());
    EXPECT_FALSE(audio.getAudioTipsState());
    // Changing one switch must leave the other alone.
    audio.setAudioVibrateState(true);
    EXPECT_TRUE(audio.getAudioVibrateState());
    EXPECT_FALSE(audio.getAudioTipsState());
}

}  // namespace
