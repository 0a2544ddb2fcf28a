// Plays music and sounds, and saves the player's audio settings.
//
// `music` contains the current piece and all earlier ones, which are paused, so that they continue at the
// same position. `StopOneAudio` and `StopAllAudio` remove them.
#include "Tools/AudioManager.h"

#include "Tools/PathTools.h"
#include "engine/audio/Audio.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Director.h"

using namespace engine;

namespace {

constexpr int notPlaying = -999;  // `Audio` ignores this id

// The keys of the player's settings
constexpr const char *musicKey = "backgroundmusic", *soundKey = "GameSound", *vibrationKey = "GameVibration",
                     *tipsKey = "GameTips";

std::string pathOf(const std::string& name) {
    return PathTools::getInstance()->convertRealPath(name, PathKind::Music);
}

// Starts a sound and records it in `sounds` until it ends.
void playUnlessPlaying(AudioManager& audio, const std::string& path) {
    if (audio.sounds.contains(path)) return;
    const int id = Audio::play(path);
    if (id == Audio::invalid) return;
    audio.sounds.emplace(path, id);
    Audio::setFinishCallback(
        id, [&audio, path](int ended, const std::string&) { audio.PlayOverCallBack(ended, path); });
}

}  // namespace

AudioManager* AudioManager::getInstance() {
    static auto* manager = new AudioManager;
    return manager;
}

void AudioManager::beginLaunch() {
    StopAllAudio();
    sounds.clear();  // they end by themselves
    currentPath.clear();
}

// --- Music

void AudioManager::PlayBackgroundMusic(const std::string& name) {
    PlayBackgroundMusicSimple(pathOf(name));
}

void AudioManager::PlayBackgroundMusicSimple(const std::string& fullPath) {
    currentPath = fullPath;
    if (!getAudioMusicState()) return;
    for (const auto& [path, id] : music) {
        if (path != fullPath) {
            Audio::pause(id);
        } else if (Audio::state(id) == AudioState::Paused) {
            Audio::resume(id);
        }
    }
    playAudio(fullPath, /*loop=*/true, /*forceNew=*/false);
}

void AudioManager::playAudio(const std::string& fullPath, bool loop, bool forceNew) {
    if (forceNew) {
        const int id = Audio::play(fullPath, loop);
        if (id != Audio::invalid) music.emplace(fullPath, id);  // does not replace the id of an earlier copy
        return;
    }
    const auto known = music.find(fullPath);
    if (known == music.end()) {
        music.emplace(fullPath, Audio::play(fullPath, loop));
        return;
    }
    if (Audio::isLoop(known->second)) return;
    // A repeated request ends music that plays only once. It also removes music that has already ended or
    // could not start, so that the next request can start it.
    Audio::stop(known->second);
    music.erase(known);
}

void AudioManager::StopOneAudio(const std::string& name) {
    auto found = music.find(pathOf(name));
    if (found == music.end()) return;
    Audio::stop(found->second);
    music.erase(found);
}

void AudioManager::StopAllAudio() {
    for (const auto& [path, id] : music) Audio::stop(id);
    music.clear();
}

// All music except the current piece is already paused.
void AudioManager::PauseAllAudio() {
    Audio::pause(getTargetAudioID(currentPath));
}

void AudioManager::ResumeAllAudio() {
    if (getAudioMusicState()) Audio::resume(getTargetAudioID(currentPath));
}

std::string AudioManager::getAudioCurrentPath() {
    return currentPath;
}

int AudioManager::getTargetAudioID(const std::string& fullPath) {
    auto found = music.find(fullPath);
    return found == music.end() ? notPlaying : found->second;
}

// --- Sounds

void AudioManager::PlaySound(const std::string& name, bool unlessPlaying) {
    if (!getAudioSoundState()) return;
    const std::string path = pathOf(name);
    const bool isNewInFrame = recordInFrame(path);
    if (!isNewInFrame) return;  // two copies that start together would only be louder
    if (unlessPlaying) {
        playUnlessPlaying(*this, path);
    } else {
        Audio::play(path);
    }
}

// Returns false if the sound was already requested in this frame.
bool AudioManager::recordInFrame(const std::string& path) {
    const long now = Director::getInstance()->getFrame();
    if (now != soundFrame) soundsOfFrame.clear();
    soundFrame = now;
    return soundsOfFrame.insert(path).second;
}

void AudioManager::PlayOverCallBack(int, const std::string& fullPath) {
    sounds.erase(fullPath);
}

// --- Settings

void AudioManager::setAudioMusicState(bool on) {
    KeyValueStore::getInstance()->setBool(musicKey, on);
    if (!on) PauseAllAudio();  // if music is switched on, the settings screen starts it
}
bool AudioManager::getAudioMusicState() {
    return KeyValueStore::getInstance()->getBool(musicKey, true);
}

void AudioManager::setAudioSoundState(bool on) {
    KeyValueStore::getInstance()->setBool(soundKey, on);
}
bool AudioManager::getAudioSoundState() {
    return KeyValueStore::getInstance()->getBool(soundKey, true);
}

void AudioManager::setAudioVibrateState(bool on) {
    KeyValueStore::getInstance()->setBool(vibrationKey, on);
}
bool AudioManager::getAudioVibrateState() {
    return KeyValueStore::getInstance()->getBool(vibrationKey, false);
}

void AudioManager::setAudioTipsState(bool on) {
    KeyValueStore::getInstance()->setBool(tipsKey, on);
}
bool AudioManager::getAudioTipsState() {
    return KeyValueStore::getInstance()->getBool(tipsKey, false);
}

void AudioManager::switchAllSettingsOn() {
    setAudioMusicState(true);
    setAudioSoundState(true);
    setAudioVibrateState(true);
    setAudioTipsState(true);
}
