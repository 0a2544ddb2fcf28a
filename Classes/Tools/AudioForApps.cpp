// The functions of `AudioManager` for apps that use the game as a library.
//
// They ignore any piece that is not in `music`. A `name` is looked up in the folder of the music, and a
// `fullPath` is used as it is.
#include "Tools/AudioManager.h"
#include "Tools/PathTools.h"
#include "engine/audio/Audio.h"

using namespace engine;

namespace {

int idOf(const std::string& name) {
    const std::string path = PathTools::getInstance()->convertRealPath(name, PathKind::Music);
    return AudioManager::getInstance()->getTargetAudioID(path);
}

}  // namespace

// Unlike `StopOneAudio`, keeps the piece in `music`.
void AudioManager::stopAudio(const std::string& name) {
    Audio::stop(idOf(name));
}
void AudioManager::pauseAudio(const std::string& name) {
    Audio::pause(idOf(name));
}
void AudioManager::resumeAdudio(const std::string& name) {
    Audio::resume(idOf(name));
}
void AudioManager::PauseOneAudio(const std::string& name) {
    pauseAudio(name);
}
void AudioManager::ResumeOneAudio(const std::string& name) {
    if (getAudioMusicState()) resumeAdudio(name);
}
void AudioManager::setLoop(const std::string& fullPath, bool loop) {
    Audio::setLoop(getTargetAudioID(fullPath), loop);
}
void AudioManager::setVolume(const std::string& fullPath, float volume, bool) {
    Audio::setVolume(getTargetAudioID(fullPath), volume);
}
void AudioManager::setCurrentTime(const std::string& fullPath, float seconds) {
    Audio::setCurrentTime(getTargetAudioID(fullPath), seconds);
}
void AudioManager::setFinishCallback(const std::string& fullPath,
                                     std::function<void(int, const std::string&)> target) {
    Audio::setFinishCallback(getTargetAudioID(fullPath), std::move(target));
}
void AudioManager::setUncache(const std::string& name) {
    Audio::uncache(PathTools::getInstance()->convertRealPath(name, PathKind::Music));
}
