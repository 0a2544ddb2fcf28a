#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>

// Plays the game's music and sounds and keeps the four switches of the settings.
//
// A name is a short file name below the music folder. One music plays at a time; the others pause and go on
// where they were when they are asked for again.
class AudioManager {
public:
    static AudioManager* getInstance();
    void beginLaunch();  // the speakers have forgotten what played in the last one

    void PlayBackgroundMusic(const std::string& name);
    void PlayBackgroundMusicSimple(const std::string& fullPath);
    void PlaySound(const std::string& name, bool once);  // once: not again while it still plays
    void StopOneAudio(const std::string& name);
    void StopAllAudio();
    void PauseAllAudio();
    void ResumeAllAudio();

    std::string getAudioCurrentPath();
    int getTargetAudioID(const std::string& fullPath);  // -999 when it is no music of ours
    void PlayOverCallBack(int id, const std::string& fullPath);
    void playAudio(const std::string& fullPath, bool loop, bool forceNew);

    // --- One piece of music; nothing happens to what was not started as music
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

    // --- The player's switches
    void setAudioMusicState(bool on);
    bool getAudioMusicState();
    void setAudioSoundState(bool on);
    bool getAudioSoundState();
    void setAudioVibrateState(bool on);
    bool getAudioVibrateState();
    void setAudioTipsState(bool on);
    bool getAudioTipsState();

    std::map<std::string, int> music, sounds;  // audio ids by full path
    std::string currentPath;

private:
    bool isFirstInFrame(const std::string& path);

    std::set<std::string> soundsOfFrame;  // begun in the frame `soundFrame`
    long soundFrame = -1;
};
