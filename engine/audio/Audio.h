#pragma once

#include <functional>
#include <string>
#include <vector>

namespace engine {

enum class AudioState { Unknown, Playing, Paused };

// Plays sounds and music. `play` returns an id. Pass it to the other functions to control this sound. Unknown
// ids are ignored. If a file is played twice, both sounds can be heard.
//
// Files that are longer than 20 s are music. Only one piece of music can be heard at a time.
class Audio {
public:
    using Finish = std::function<void(int id, const std::string& path)>;
    static constexpr int invalid = -1;

    // Returns `invalid` on failure.
    static int play(const std::string& file, bool loop = false, float volume = 1);
    static void pause(int id);
    static void resume(int id);
    static void stop(int id);
    static void stopAll();
    static AudioState state(int id);
    static std::vector<std::string> playing();  // full paths of all sounds that are not paused
    static bool isLoop(int id);
    static void setLoop(int id, bool loop);
    static void setVolume(int id, float volume);
    static void setCurrentTime(int id, float seconds);
    static void setFinishCallback(int id, Finish call);  // not called after `stop`
    static void uncache(const std::string& path);        // must be called when the file has changed

    // By default, sounds are silent, but still end after their duration. The program that shows the game
    // calls `useSpeakers`.
    static void useSpeakers();
    static void useSilence();
    static void step(float seconds);  // called by the director once per frame
};

}  // namespace engine
