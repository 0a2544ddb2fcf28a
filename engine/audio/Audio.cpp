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

constexpr int voicesAtOnce = 48;
constexpr int rate = 44100;
// Longer files are music: read from the disk while they play, one at a time.
constexpr float longestSound = 20;

struct Voice {
    std::string path;
    bool loop = false, paused = false;
    float volume = 1, position = 0, length = 0;
    int channel = -1;       // of a sound on the speakers
    bool isStream = false;  // the one piece of music that is read now
    std::shared_ptr<Mix_Chunk> sound;
    Audio::Finish finish;
};

struct Mixer {
    std::map<int, Voice> voices;
    std::unordered_map<std::string, std::shared_ptr<Mix_Chunk>> sounds;
    std::unordered_map<std::string, float> lengths;
    std::shared_ptr<Mix_Music> music;
    int lastId = 0;
    bool speakers = false;
};

Mixer& mixer() {
    static auto* all = new Mixer;
    return *all;
}

Voice* find(int id) {
    auto found = mixer().voices.find(id);
    return found == mixer().voices.end() ? nullptr : &found->second;
}

float lengthOf(const std::string& path) {
    auto [entry, isNew] = mixer().lengths.try_emplace(path, 0.f);
    if (isNew) {
        entry->second = mp3Length(Files::read(path));
        if (entry->second == 0) Faults::report("sound", path, "broken");
    }
    return entry->second;
}

std::shared_ptr<Mix_Chunk> soundOf(const std::string& path) {
    auto& sound = mixer().sounds[path];
    if (!sound)
        sound.reset(Mix_LoadWAV_RW(Files::open(path), 1), [](Mix_Chunk* c) {
            if (c) Mix_FreeChunk(c);
        });
    return sound;
}

int mixVolume(float volume) {
    return static_cast<int>(std::clamp(volume, 0.f, 1.f) * MIX_MAX_VOLUME);
}

// There is one stream. Whoever has it gives it up: paused, it begins again at its place when it is asked for;
// else it goes on unheard.
void freeStream() {
    for (auto& [id, voice] : mixer().voices) voice.isStream = false;
}

bool startMusic(Voice& voice) {
    freeStream();
    mixer().music.reset(Mix_LoadMUS_RW(Files::open(voice.path), 1), [](Mix_Music* m) {
        if (m) Mix_FreeMusic(m);
    });
    if (!mixer().music) return false;
    Mix_VolumeMusic(mixVolume(voice.volume));
    voice.isStream = Mix_PlayMusic(mixer().music.get(), voice.loop ? -1 : 0) == 0;
    if (voice.isStream && voice.position > 0) Mix_SetMusicPosition(voice.position);
    return voice.isStream;
}

// A sound that begins later is a second view of the same samples. A loop has those before it at its end.
std::shared_ptr<Mix_Chunk> from(const std::shared_ptr<Mix_Chunk>& sound, float seconds, bool loop) {
    auto skipped = std::min(static_cast<Uint32>(seconds * rate) * 4, sound->alen);
    if (skipped == 0) return sound;
    if (loop) {
        auto turned = std::make_shared<std::vector<Uint8>>(sound->alen);
        std::rotate_copy(sound->abuf, sound->abuf + skipped, sound->abuf + sound->alen, turned->begin());
        return {Mix_QuickLoad_RAW(turned->data(), sound->alen),
                [turned](Mix_Chunk* whole) { Mix_FreeChunk(whole); }};
    }
    return {Mix_QuickLoad_RAW(sound->abuf + skipped, sound->alen - skipped),
            [sound](Mix_Chunk* view) { Mix_FreeChunk(view); }};
}

// The speakers give a free channel away before the game has missed the sound that had it: that one is over.
void endOthersOn(int channel, const Voice& present) {
    for (auto& [id, voice] : mixer().voices) {
        if (&voice == &present || voice.channel != channel) continue;
        voice.channel = -1;
        voice.position = voice.length;
    }
}

bool startSound(Voice& voice) {
    auto sound = soundOf(voice.path);
    if (!sound) return false;
    voice.sound = from(sound, voice.position, voice.loop);
    voice.channel = Mix_PlayChannel(-1, voice.sound.get(), voice.loop ? -1 : 0);
    if (voice.channel < 0) return false;
    endOthersOn(voice.channel, voice);
    Mix_Volume(voice.channel, mixVolume(voice.volume));
    return true;
}

bool isMusic(const Voice& voice) {
    return voice.length > longestSound;
}

bool start(Voice& voice) {
    if (!mixer().speakers) return true;
    return isMusic(voice) ? startMusic(voice) : startSound(voice);
}

void silence(Voice& voice) {
    if (voice.isStream) Mix_HaltMusic();
    if (voice.channel >= 0) Mix_HaltChannel(voice.channel);
    voice.isStream = false;
    voice.channel = -1;
}

bool hasEnded(const Voice& voice) {
    if (voice.paused) return false;
    if (voice.isStream) return !Mix_PlayingMusic();
    if (voice.channel >= 0) return !Mix_Playing(voice.channel);
    return !voice.loop && voice.position >= voice.length;
}

void restart(Voice& voice) {
    bool paused = voice.paused;
    silence(voice);
    start(voice);
    if (!paused) return;
    if (voice.isStream) Mix_PauseMusic();
    if (voice.channel >= 0) Mix_Pause(voice.channel);
}

}  // namespace

int Audio::play(const std::string& fullPath, bool loop, float volume) {
    std::string path = Files::fullPath(fullPath);
    if (path.empty()) {
        Faults::report("sound", fullPath);
        return invalid;
    }
    if (mixer().voices.size() >= voicesAtOnce) return invalid;
    Voice voice;
    voice.path = path;
    voice.loop = loop;
    voice.volume = volume;
    voice.length = lengthOf(path);
    if (!start(voice)) return invalid;
    mixer().voices.emplace(++mixer().lastId, std::move(voice));
    return mixer().lastId;
}

void Audio::pause(int id) {
    Voice* voice = find(id);
    if (!voice) return;
    voice->paused = true;
    if (voice->isStream) Mix_PauseMusic();
    if (voice->channel >= 0) Mix_Pause(voice->channel);
}

void Audio::resume(int id) {
    Voice* voice = find(id);
    if (!voice) return;
    voice->paused = false;
    if (voice->isStream) Mix_ResumeMusic();
    if (!voice->isStream && isMusic(*voice)) start(*voice);
    if (voice->channel >= 0) Mix_Resume(voice->channel);
}

void Audio::stop(int id) {
    Voice* voice = find(id);
    if (!voice) return;
    silence(*voice);
    mixer().voices.erase(id);
}

void Audio::stopAll() {
    for (auto& [id, voice] : mixer().voices) silence(voice);
    mixer().voices.clear();
}

AudioState Audio::state(int id) {
    Voice* voice = find(id);
    if (!voice) return AudioState::Unknown;
    return voice->paused ? AudioState::Paused : AudioState::Playing;
}

std::vector<std::string> Audio::playing() {
    std::vector<std::string> files;
    for (const auto& [id, voice] : mixer().voices) {
        if (!voice.paused) files.push_back(voice.path);
    }
    return files;
}

bool Audio::isLoop(int id) {
    Voice* voice = find(id);
    return voice && voice->loop;
}

void Audio::setLoop(int id, bool loop) {
    Voice* voice = find(id);
    if (!voice || voice->loop == loop) return;
    voice->loop = loop;
    if (voice->channel >= 0 || voice->isStream) restart(*voice);
}

void Audio::setVolume(int id, float volume) {
    Voice* voice = find(id);
    if (!voice) return;
    voice->volume = volume;
    if (voice->isStream) Mix_VolumeMusic(mixVolume(volume));
    if (voice->channel >= 0) Mix_Volume(voice->channel, mixVolume(volume));
}

void Audio::setCurrentTime(int id, float seconds) {
    Voice* voice = find(id);
    if (!voice) return;
    voice->position = std::max(0.f, seconds);
    if (voice->channel >= 0 || voice->isStream) restart(*voice);
}

void Audio::setFinishCallback(int id, Finish call) {
    if (Voice* voice = find(id)) voice->finish = std::move(call);
}

void Audio::uncache(const std::string& path) {
    mixer().sounds.erase(Files::fullPath(path));
    mixer().lengths.erase(Files::fullPath(path));
}

void Audio::useSpeakers() {
    if (mixer().speakers) return;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 || Mix_OpenAudio(rate, AUDIO_S16SYS, 2, 1024) != 0) {
        Faults::report("sound device", SDL_GetError());
        return;
    }
    Mix_AllocateChannels(voicesAtOnce);
    mixer().speakers = true;
}

void Audio::useSilence() {
    stopAll();
    mixer().sounds.clear();
    mixer().music.reset();
    if (!std::exchange(mixer().speakers, false)) return;
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Audio::step(float seconds) {
    std::vector<std::pair<int, Voice>> ended;
    for (auto& [id, voice] : mixer().voices) {
        if (!voice.paused) voice.position += seconds;
        if (voice.loop && voice.length > 0) voice.position = std::fmod(voice.position, voice.length);
        if (hasEnded(voice)) ended.emplace_back(id, voice);
    }
    for (auto& [id, voice] : ended) {
        // A callback before this one may have stopped it.
        if (mixer().voices.erase(id) && voice.finish) voice.finish(id, voice.path);
    }
}

}  // namespace engine
