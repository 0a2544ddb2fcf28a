// Plays sounds and music with SDL_mixer. Each call of `Audio::play` creates a voice.
//
// Short files are sounds, and each voice has its own mixer channel. Long files are music, and the library can
// play only one at a time. When other music starts, the previous voice goes silent but still lasts for its
// full length, because the game may be waiting for it to end.
#include "engine/audio/Audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/audio/Mp3Length.h"
#include "engine/base/Faults.h"
#include "engine/io/Files.h"

namespace engine {
namespace {

constexpr int maxVoices = 48;  // `Audio::play` ignores further sounds until a voice ends
constexpr int samplesPerSecond = 44100;
constexpr int bytesPerSample = 4;  // 16 bits each for the left and the right speaker
// Longer files are music. They are decoded while they play, which the library can do for only one file at a
// time.
constexpr float longestSound = 20;  // seconds

// The part of the library that plays a voice.
enum class Output {
    None,         // the voice is silent
    Channel,      // for sounds
    MusicPlayer,  // for music, until another piece of music is started
};

// A sound or piece of music that was started and has not ended yet.
struct Voice {
    std::string path;
    bool isLoop = false, isPaused = false;
    float volume = 1;
    float duration = 0;  // seconds
    float position = 0;  // seconds; advanced by `Audio::step`, even if the voice is silent

    Output output = Output::None;
    int channel = -1;                    // if `output` is `Channel`
    std::shared_ptr<Mix_Chunk> samples;  // played by the channel
    Audio::Finish onFinish;
};

struct Mixer {
    std::map<int, Voice> voices;
    std::unordered_map<std::string, std::shared_ptr<Mix_Chunk>> sounds;  // by path
    std::unordered_map<std::string, float> durations;                    // by path
    std::shared_ptr<Mix_Music> music;
    int lastId = 0;
    bool hasSpeakers = false;
};

Mixer& mixer() {
    static auto* all = new Mixer;  // never deleted, so that it outlives all static objects
    return *all;
}

Voice* find(int id) {
    auto found = mixer().voices.find(id);
    return found == mixer().voices.end() ? nullptr : &found->second;
}

float durationOf(const std::string& path) {
    auto [entry, isNew] = mixer().durations.try_emplace(path, 0.f);
    if (isNew) {
        entry->second = mp3Length(Files::read(path));
        if (entry->second == 0) Faults::report("sound", path, "broken");
    }
    return entry->second;
}

std::shared_ptr<Mix_Chunk> loadSound(const std::string& path) {
    auto& sound = mixer().sounds[path];
    if (!sound) sound.reset(Mix_LoadWAV_RW(Files::open(path), 1), Mix_FreeChunk);
    return sound;
}

int mixVolume(float volume) {
    return static_cast<int>(std::clamp(volume, 0.f, 1.f) * MIX_MAX_VOLUME);
}

// Plays a piece of music from `voice.position` on. The voice of the previous piece becomes silent, but it
// still exists, so `Audio::resume` can continue that piece later.
bool startMusic(Voice& voice) {
    for (auto& [id, other] : mixer().voices) {
        if (other.output == Output::MusicPlayer) other.output = Output::None;
    }
    mixer().music.reset(Mix_LoadMUS_RW(Files::open(voice.path), 1), Mix_FreeMusic);
    if (!mixer().music) return false;
    Mix_VolumeMusic(mixVolume(voice.volume));
    const bool isPlaying = Mix_PlayMusic(mixer().music.get(), voice.isLoop ? -1 : 0) == 0;
    if (!isPlaying) return false;
    voice.output = Output::MusicPlayer;
    if (voice.position > 0) Mix_SetMusicPosition(voice.position);
    return true;
}

// Returns the samples of the sound from this position on. If the sound is a loop, the skipped part is
// appended. Otherwise, the result shares the memory of the whole sound.
std::shared_ptr<Mix_Chunk> startingAt(float seconds, const std::shared_ptr<Mix_Chunk>& sound, bool isLoop) {
    const auto allSamples = static_cast<float>(sound->alen / bytesPerSample);
    const float skippedSamples = std::min(seconds * samplesPerSecond, allSamples);
    const Uint32 skipped = static_cast<Uint32>(skippedSamples) * bytesPerSample;
    if (skipped == 0) return sound;
    // The new chunk uses memory of the captured object, so the deleter has to keep that object alive.
    if (isLoop) {
        auto rotated = std::make_shared<std::vector<Uint8>>(sound->alen);
        std::rotate_copy(sound->abuf, sound->abuf + skipped, sound->abuf + sound->alen, rotated->begin());
        return {Mix_QuickLoad_RAW(rotated->data(), sound->alen),
                [rotated](Mix_Chunk* chunk) { Mix_FreeChunk(chunk); }};
    }
    return {Mix_QuickLoad_RAW(sound->abuf + skipped, sound->alen - skipped),
            [sound](Mix_Chunk* chunk) { Mix_FreeChunk(chunk); }};
}

// Marks the previous voice on this channel as ended. The library may reuse the channel of a sound that has
// ended before `Audio::step` notices the end.
void endOtherVoicesOn(int channel, const Voice& newVoice) {
    for (auto& [id, voice] : mixer().voices) {
        const bool usedChannel = voice.output == Output::Channel && voice.channel == channel;
        if (&voice == &newVoice || !usedChannel) continue;
        voice.output = Output::None;
        voice.position = voice.duration;
    }
}

bool startSound(Voice& voice) {
    const auto sound = loadSound(voice.path);
    if (!sound) return false;
    voice.samples = startingAt(voice.position, sound, voice.isLoop);
    voice.channel = Mix_PlayChannel(-1, voice.samples.get(), voice.isLoop ? -1 : 0);
    if (voice.channel < 0) return false;
    voice.output = Output::Channel;
    endOtherVoicesOn(voice.channel, voice);
    Mix_Volume(voice.channel, mixVolume(voice.volume));
    return true;
}

bool isMusic(const Voice& voice) {
    return voice.duration > longestSound;
}

bool start(Voice& voice) {
    if (!mixer().hasSpeakers) return true;  // all voices are silent then
    const bool hasStarted = isMusic(voice) ? startMusic(voice) : startSound(voice);
    if (!hasStarted) Faults::report("sound", voice.path, Mix_GetError());
    return hasStarted;
}

void halt(Voice& voice) {
    if (voice.output == Output::MusicPlayer) Mix_HaltMusic();
    if (voice.output == Output::Channel) Mix_HaltChannel(voice.channel);
    voice.output = Output::None;
}

void pauseOutput(const Voice& voice) {
    if (voice.output == Output::MusicPlayer) Mix_PauseMusic();
    if (voice.output == Output::Channel) Mix_Pause(voice.channel);
}

bool hasEnded(const Voice& voice) {
    if (voice.isPaused) return false;
    if (voice.output == Output::MusicPlayer) return !Mix_PlayingMusic();
    if (voice.output == Output::Channel) return !Mix_Playing(voice.channel);
    return !voice.isLoop && voice.position >= voice.duration;
}

// Applies a new position or loop setting, which the library cannot change while a sound is playing. If the
// sound cannot be started again, its voice becomes silent.
void restart(Voice& voice) {
    if (voice.output == Output::None) return;  // `resume` may start the voice later, with the new settings
    halt(voice);
    start(voice);
    if (voice.isPaused) pauseOutput(voice);
}

}  // namespace

int Audio::play(const std::string& file, bool loop, float volume) {
    const std::string path = Files::fullPath(file);
    if (path.empty()) {
        Faults::report("sound", file);
        return invalid;
    }
    if (mixer().voices.size() >= maxVoices) return invalid;
    Voice voice;
    voice.path = path;
    voice.isLoop = loop;
    voice.volume = volume;
    voice.duration = durationOf(path);
    if (!start(voice)) return invalid;
    mixer().voices.emplace(++mixer().lastId, std::move(voice));
    return mixer().lastId;
}

void Audio::step(float seconds) {
    std::vector<int> ended;
    for (auto& [id, voice] : mixer().voices) {
        if (!voice.isPaused) voice.position += seconds;
        if (voice.isLoop && voice.duration > 0) voice.position = std::fmod(voice.position, voice.duration);
        if (hasEnded(voice)) ended.push_back(id);
    }
    for (int id : ended) {
        const auto removed = mixer().voices.extract(id);
        if (!removed) continue;  // a callback of another sound has stopped it
        const Voice& voice = removed.mapped();
        if (voice.onFinish) voice.onFinish(id, voice.path);
    }
}

void Audio::pause(int id) {
    Voice* voice = find(id);
    if (!voice) return;
    voice->isPaused = true;
    pauseOutput(*voice);
}

void Audio::resume(int id) {
    Voice* voice = find(id);
    if (!voice) return;
    voice->isPaused = false;
    switch (voice->output) {
        case Output::Channel: Mix_Resume(voice->channel); break;
        case Output::MusicPlayer: Mix_ResumeMusic(); break;
        case Output::None:
            if (isMusic(*voice)) start(*voice);  // stops the music that was started in the meantime
    }
}

void Audio::stop(int id) {
    Voice* voice = find(id);
    if (!voice) return;
    halt(*voice);
    mixer().voices.erase(id);
}

void Audio::stopAll() {
    for (auto& [id, voice] : mixer().voices) halt(voice);
    mixer().voices.clear();
}

AudioState Audio::state(int id) {
    Voice* voice = find(id);
    if (!voice) return AudioState::Unknown;
    return voice->isPaused ? AudioState::Paused : AudioState::Playing;
}

std::vector<std::string> Audio::playing() {
    std::vector<std::string> files;
    for (const auto& [id, voice] : mixer().voices) {
        if (!voice.isPaused) files.push_back(voice.path);
    }
    return files;
}

bool Audio::isLoop(int id) {
    Voice* voice = find(id);
    return voice && voice->isLoop;
}

void Audio::setLoop(int id, bool loop) {
    Voice* voice = find(id);
    if (!voice || voice->isLoop == loop) return;
    voice->isLoop = loop;
    restart(*voice);
}

void Audio::setVolume(int id, float volume) {
    Voice* voice = find(id);
    if (!voice) return;
    voice->volume = volume;
    if (voice->output == Output::MusicPlayer) Mix_VolumeMusic(mixVolume(volume));
    if (voice->output == Output::Channel) Mix_Volume(voice->channel, mixVolume(volume));
}

void Audio::setCurrentTime(int id, float seconds) {
    Voice* voice = find(id);
    if (!voice) return;
    voice->position = std::max(0.f, seconds);
    restart(*voice);
}

void Audio::setFinishCallback(int id, Finish call) {
    if (Voice* voice = find(id)) voice->onFinish = std::move(call);
}

void Audio::uncache(const std::string& path) {
    mixer().sounds.erase(Files::fullPath(path));
    mixer().durations.erase(Files::fullPath(path));
}

void Audio::useSpeakers() {
    if (mixer().hasSpeakers) return;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 ||
        Mix_OpenAudio(samplesPerSecond, AUDIO_S16SYS, 2, 1024) != 0) {
        Faults::report("sound device", SDL_GetError());
        return;
    }
    Mix_AllocateChannels(maxVoices);
    mixer().hasSpeakers = true;
}

void Audio::useSilence() {
    stopAll();
    mixer().sounds.clear();
    mixer().music.reset();
    if (!mixer().hasSpeakers) return;
    mixer().hasSpeakers = false;
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace engine
