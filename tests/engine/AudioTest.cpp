#include "engine/audio/Audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include "Ear.h"
#include "engine/UiFixture.h"

using namespace engine;

namespace {

// Plays sounds without speakers. "one.mp3" lasts about a second.
struct AudioTest : UiTest {
    AudioTest() {
        write("one.mp3", silentSecond());
        write("broken.mp3", "no sound at all");
    }
    ~AudioTest() override { Audio::useSilence(); }

    int play(const std::string& name, bool loop = false) {
        int id = Audio::play(name, loop);
        Audio::setFinishCallback(id, [this](int ended, const std::string& path) {
            EXPECT_TRUE(path.ends_with(".mp3"));
            ends.push_back(ended);
        });
        return id;
    }
    std::vector<int> ends;
};

TEST_F(AudioTest, SoundsEndOnceAfterTheDurationOfTheirFile) {
    int first = play("one.mp3"), second = play("one.mp3"), looped = play("one.mp3", true);
    step(50);
    EXPECT_EQ(Audio::state(first), AudioState::Playing);
    Audio::pause(second);
    step(300);
    EXPECT_EQ(ends, std::vector<int>{first});
    EXPECT_EQ(Audio::state(first), AudioState::Unknown);
    EXPECT_EQ(Audio::state(second), AudioState::Paused);
    EXPECT_TRUE(Audio::isLoop(looped));

    Audio::resume(second);
    Audio::stop(looped);
    step(20);
    EXPECT_EQ(ends, (std::vector<int>{first, second}))
        << "a sound that was stopped does not call its callback";
}

TEST_F(AudioTest, AFinishCallbackMayStartAndStopOtherSounds) {
    int next = Audio::invalid;
    int first = Audio::play("one.mp3"), second = play("one.mp3");
    Audio::setFinishCallback(first, [&](int, const std::string& path) {
        Audio::stop(second);
        next = play(path);
    });
    step(70);
    EXPECT_TRUE(ends.empty());
    EXPECT_EQ(Audio::state(next), AudioState::Playing);
    step(70);
    EXPECT_EQ(ends, std::vector<int>{next});
}

TEST_F(AudioTest, MissingFilesAndUnknownIdsAreIgnored) {
    EXPECT_EQ(Audio::play("none.mp3"), Audio::invalid);
    EXPECT_EQ(Audio::play("../one.mp3"), Audio::invalid);
    EXPECT_EQ(faults(), (std::vector<std::string>{"sound none.mp3", "sound ../one.mp3"}));
    for (int id : {Audio::invalid, -999, 12345}) {
        Audio::pause(id);
        Audio::resume(id);
        Audio::setLoop(id, true);
        Audio::setVolume(id, 2);
        Audio::setCurrentTime(id, 1);
        Audio::stop(id);
        EXPECT_FALSE(Audio::isLoop(id));
        EXPECT_EQ(Audio::state(id), AudioState::Unknown);
    }
    int broken = play("broken.mp3");
    step(2);
    EXPECT_EQ(ends, std::vector<int>{broken})
        << "a corrupt sound ends at once, so that the game does not wait for it";
    EXPECT_EQ(faults().size(), 3u);

    int voices = 0;
    while (voices < 1000 && play("one.mp3", true) != Audio::invalid) ++voices;
    EXPECT_GE(voices, 24);
    EXPECT_LT(voices, 1000);
}

// Uses SDL's dummy driver, so that no sound card is necessary.
TEST_F(AudioTest, SoundsOnSpeakersAlsoCallTheFinishCallback) {
    SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
    Audio::useSpeakers();
    int broken = play("broken.mp3");
    step(2);
    EXPECT_EQ(broken, Audio::invalid);
    int first = play("one.mp3"), paused = play("one.mp3"), looped = play("one.mp3", true);
    Audio::pause(paused);
    Audio::setCurrentTime(paused, 0.9f);
    for (int i = 0; i < 1000 && ends.empty(); ++i) {
        SDL_Delay(10);
        step();
    }
    EXPECT_EQ(ends, std::vector<int>{first});
    EXPECT_EQ(Audio::state(paused), AudioState::Paused);
    Audio::resume(paused);
    for (int i = 0; i < 1000 && ends.size() == 1; ++i) {
        SDL_Delay(10);
        step();
    }
    EXPECT_EQ(ends, (std::vector<int>{first, paused}));
    EXPECT_EQ(Audio::state(looped), AudioState::Playing);
}

TEST_F(AudioTest, ALoopThatStartsInTheMiddleRepeatsTheWholeSound) {
    SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
    Audio::useSpeakers();
    int looped = play("one.mp3", true);
    Uint32 whole = Mix_GetChunk(0)->alen;
    Audio::setCurrentTime(looped, 0.9f);
    EXPECT_EQ(Mix_GetChunk(0)->alen, whole);
    Audio::setLoop(looped, false);
    EXPECT_LT(Mix_GetChunk(0)->alen, whole / 5);
}

// Music is decoded while it plays, which is possible for only one file at a time. It must never be decoded as
// a whole.
TEST_F(AudioTest, PausedMusicResumesWhereItStopped) {
    std::string piece;
    for (int i = 0; i < 26; ++i) piece += silentSecond();
    write("hub.mp3", piece);
    write("battle.mp3", piece);
    SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
    Audio::useSpeakers();
    const int hub = play("hub.mp3", true), bell = play("one.mp3", true);
    step(120);
    Audio::pause(hub);
    Audio::pause(bell);
    EXPECT_TRUE(Mix_PausedMusic()) << "as during a phone call";
    EXPECT_EQ(Mix_Paused(-1), 1);
    Audio::stop(bell);
    const int battle = play("battle.mp3", true);
    EXPECT_EQ(Mix_Playing(-1), 0) << "no music is decoded as a whole";
    EXPECT_TRUE(Mix_PlayingMusic());
    Audio::stop(hub);
    EXPECT_TRUE(Mix_PlayingMusic()) << "stopping a paused piece does not stop the other one";

    const int again = play("hub.mp3", true);
    Audio::setCurrentTime(again, 5);
    Audio::pause(again);
    Audio::resume(battle);
    Audio::pause(battle);
    Audio::resume(again);
    EXPECT_EQ(Mix_Playing(-1), 0);
    EXPECT_FALSE(Mix_PausedMusic());
    EXPECT_NEAR(Mix_GetMusicPosition(nullptr), 5, 0.5);
    EXPECT_TRUE(ends.empty());
}

TEST_F(AudioTest, ASoundEndsEvenIfTheNextOneUsesItsChannel) {
    SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
    Audio::useSpeakers();
    int first = play("one.mp3");
    Audio::setCurrentTime(first, 0.9f);
    for (int i = 0; i < 1000 && Mix_Playing(-1) > 0; ++i) SDL_Delay(10);
    int next = play("one.mp3");
    step();
    EXPECT_EQ(ends, std::vector<int>{first});
    EXPECT_EQ(Audio::state(next), AudioState::Playing);
}

}  // namespace
