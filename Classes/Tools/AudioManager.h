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
    void beginLaunch();  // forgets all sounds that were playing when the game ended

    // --- Music
    void PlayBackgroundMusic(const std::string& name);
    void PlayBackgroundMusicSimple(const std::string& fullPath);
    void StopOneAudio(const std::string& name);  // the next request starts this music from the beginning
    void StopAllAudio();
    void PauseAllAudio();   // pauses the current music; all other music is already paused
    void ResumeAllAudio();  // resumes the current music, unless music is switched off

    std::string getAudioCurrentPath();                  // the last requested music, even if music is off
    int getTargetAudioID(const std::string& fullPath);  // -999 if it is not in `music`

    // --- Sounds
    // If `unlessPlaying` is true, does nothing while this sound is still playing.
    void PlaySound(const std::string& name, bool unlessPlaying = false);
    void PlayOverCallBack(int id, const std::string& fullPath);

    // --- The player's settings. Switching music off pauses it; the settings screen starts it again.
    void setAudioMusicState(bool on);
    bool getAudioMusicState();
    void setAudioSoundState(bool on);
    bool getAudioSoundState();
    void setAudioVibrateState(bool on);
    bool getAudioVibrateState();
    void setAudioTipsState(bool on);
    bool getAudioTipsState();
    void switchAllSettingsOn();

    // --- Functions for apps that use the game as a library

    // Starts this music, unless it is already in `music`. With `forceNew`, always starts a new copy, but only
    // the first copy can be paused or stopped.
    //
    // Restarting music that has ended takes two calls: the first one removes it from `music`, and the second
    // one starts it.
    void playAudio(const std::string& fullPath, bool loop, bool forceNew);

    // These functions ignore any piece that is not in `music`, and never remove a piece from `music`.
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

    std::map<std::string, int> music;   // the audio ids of all playing and paused music, by full path
    std::map<std::string, int> sounds;  // the same for sounds that were started with `unlessPlaying`
    std::string currentPath;

private:
    bool recordInFrame(const std::string& path);

    std::set<std::string> soundsOfFrame;  // started in the frame `soundFrame`
    long soundFrame = -1;
};
