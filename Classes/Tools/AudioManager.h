#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>

// Plays the game's music and sounds, and saves the player's settings for music, sounds, vibration and hints.
//
// Names are file names in the music folder. Only one piece of music plays at a time. The others are paused,
// and continue at the same position when they are requested again.
class AudioManager {
public:
    static AudioManager* getInstance();
    void beginLaunch();  // forgets everything that played in the last launch

    void PlayBackgroundMusic(const std::string& name);
    void PlayBackgroundMusicSimple(const std::string& fullPath);
    void PlaySound(const std::string& name, bool once);  // `once`: only if the same sound is not playing
    void StopOneAudio(const std::string& name);
    void StopAllAudio();
    void PauseAllAudio();
    void ResumeAllAudio();

    std::string getAudioCurrentPath();
    int getTargetAudioID(const std::string& fullPath);  // -999 if it is not in `music`
    void PlayOverCallBack(int id, const std::string& fullPath);
    void playAudio(const std::string& fullPath, bool loop, bool forceNew);

    // --- Functions for one piece of music. They do nothing if it is not in `music`.
    void stopAudio(const std::string& name);
    void pauseAudio(const std::string& name);
    void resumeAdudio(const std::string& name);
    void PauseOneAudio(const std::string& name);
    void ResumeOneAudio(const std::string& name);  // only while music is on
    void setLoop(const std::string& fullPath, bool loop);
    void setVolume(const std::string& fullPath, float volume, bool isMusic);
    void setCurrentTime(const std::string& fullPath, float seconds);
    void setFinishCallback(const std::string& fullPath, std::function<void(int, const std::string&)> target);
    void setUncache(const std::string& name);

    // --- The player's settings
    void setAudioMusicState(bool on);
    bool getAudioMusicState();
    void setAudioSoundState(bool on);
    bool getAudioSoundState();
    void setAudioVibrateState(bool on);
    bool getAudioVibrateState();
    void setAudioTipsState(bool on);
    bool getAudioTipsState();

    std::map<std::string, int> music;   // the audio ids of all playing and paused music, by full path
    std::map<std::string, int> sounds;  // the same for sounds that `PlaySound` started with `once`
    std::string currentPath;

private:
    bool isFirstInFrame(const std::string& path);

    std::set<std::string> soundsOfFrame;  // started in the frame `soundFrame`
    long soundFrame = -1;
};
