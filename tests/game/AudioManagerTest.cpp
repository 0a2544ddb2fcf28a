#include "Tools/AudioManager.h"

#include <gtest/gtest.h>

#include "Ear.h"
#include "WritableFolder.h"
#include "engine/audio/Audio.h"
#include "engine/scene/Director.h"

using namespace engine;

namespace {

// The silent device; each file lasts about a second.
class AudioManagerTest : public testing::Test {
protected:
    AudioManagerTest() {
        for (const char* name : {"hub.mp3", "battle.mp3", "drop.mp3"}) {
            folder.write("Music/" + std::string(name), sound);
        }
    }
    ~AudioManagerTest() override {
        audio.StopAllAudio();
        audio.sounds.clear();
        Audio::stopAll();
    }

    AudioState stateOf(const std::string& name) const {
        auto found = audio.music.find(Files::getWritablePath() + "Music/" + name);
        return found == audio.music.end() ? AudioState::Unknown : Audio::state(found->second);
    }

    const std::string sound = silentSecond();
    WritableFolder folder;
    AudioManager& audio = *AudioManager::getInstance();
};

TEST_F(AudioManagerTest, OneMusicPlaysAndTheOthersWait) {
    audio.PlayBackgroundMusic("hub.mp3");
    audio.PlayBackgroundMusic("battle.mp3");
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Paused);
    EXPECT_EQ(stateOf("battle.mp3"), AudioState::Playing);
    EXPECT_TRUE(Audio::isLoop(audio.getTargetAudioID(audio.getAudioCurrentPath())));

    audio.PlayBackgroundMusic("hub.mp3");
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Playing);
    EXPECT_EQ(stateOf("battle.mp3"), AudioState::Paused);

    // The app goes to the background and comes back: only the current one counts.
    audio.PauseAllAudio();
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Paused);
    audio.ResumeAllAudio();
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Playing);
    EXPECT_EQ(stateOf("battle.mp3"), AudioState::Paused);

    audio.StopOneAudio("hub.mp3");
    EXPECT_EQ(audio.getTargetAudioID(audio.getAudioCurrentPath()), -999);
    audio.PlayBackgroundMusic("hub.mp3");
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Playing);
}

TEST_F(AudioManagerTest, SwitchedOffMusicIsRememberedUntilItIsOnAgain) {
    audio.PlayBackgroundMusic("hub.mp3");
    audio.setAudioMusicState(false);
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Paused);
    audio.PlayBackgroundMusic("battle.mp3");
    audio.ResumeAllAudio();
    EXPECT_EQ(stateOf("battle.mp3"), AudioState::Unknown);
    EXPECT_EQ(stateOf("hub.mp3"), AudioState::Paused);
    audio.setAudioMusicState(true);
    audio.PlayBackgroundMusicSimple(audio.getAudioCurrentPath());
    EXPECT_EQ(stateOf("battle.mp3"), AudioState::Playing);
}

// A phone keeps the process when the game ends, and the victory that was not over then.
TEST_F(AudioManagerTest, TheNextLaunchPlaysWhatTheLastOneLeft) {
    for (int launch = 1; launch <= 2; ++launch) {
        audio.beginLaunch();
        audio.PlayBackgroundMusic("hub.mp3");
        audio.PlaySound("drop.mp3", true);
        EXPECT_EQ(heard("hub.mp3") + heard("drop.mp3"), 2) << launch;
        Audio::useSilence();
        Director::getInstance()->step(0);
    }
}

TEST_F(AudioManagerTest, MusicThatCouldNotStartIsTriedAgain) {
    audio.PlayBackgroundMusic("late.mp3");
    folder.write("Music/late.mp3", sound);
    audio.PlayBackgroundMusic("late.mp3");
    audio.PlayBackgroundMusic("late.mp3");
    EXPECT_EQ(stateOf("late.mp3"), AudioState::Playing);
}

TEST_F(AudioManagerTest, ASoundThatPlaysOnceDoesNotPileUp) {
    audio.PlaySound("drop.mp3", true);
    Director::getInstance()->step(0);
    audio.PlaySound("drop.mp3", true);
    audio.PlaySound("absent.mp3", true);
    EXPECT_EQ(audio.sounds.size(), 1u);
    int first = audio.sounds.begin()->second;
    Director::getInstance()->step(1.1f);
    EXPECT_TRUE(audio.sounds.empty());
    audio.PlaySound("drop.mp3", true);
    EXPECT_GT(audio.sounds.begin()->second, first);

    audio.sounds.clear();
    audio.setAudioSoundState(false);
    audio.PlaySound("drop.mp3", true);
    EXPECT_TRUE(audio.sounds.empty());
}

TEST_F(AudioManagerTest, TheSameSoundBeginsOnceInAFrame) {
    for (int i = 0; i < 3; ++i) audio.PlaySound("drop.mp3", false);
    EXPECT_EQ(heard("drop.mp3"), 1);
    Director::getInstance()->step(0);
    audio.PlaySound("drop.mp3", false);
    EXPECT_EQ(heard("drop.mp3"), 2) << "copies of two frames overlap";
}

TEST_F(AudioManagerTest, AFreshInstallHasSoundButNoShakingAndNoHints) {
    EXPECT_TRUE(audio.getAudioMusicState() && audio.getAudioSoundState());
    EXPECT_FALSE(audio.getAudioVibrateState() || audio.getAudioTipsState());
    audio.setAudioVibrateState(true);
    EXPECT_TRUE(audio.getAudioVibrateState());
    EXPECT_FALSE(audio.getAudioTipsState());
}

}  // namespace
