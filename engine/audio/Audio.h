#pragma once

#include <functional>
#include <string>
#include <vector>

namespace engine {

enum class AudioState { Unknown, Playing, Paused };

// Sounds and music, by id. Two plays of one file overlap; unknown ids are ignored.
class Audio {
public:
    using Finish = std::function<void(int id, const std::string& path)>;
    static constexpr int invalid = -1;

    static int play(const std::string& fullPath, bool loop = false, float volume = 1);  // -1: not started
    static void pause(int id);
    static void resume(int id);
    static void stop(int id);
    static void stopAll();
    static AudioState state(int id);
    static std::vector<std::string> playing();  // the files, each as often as it plays
    static bool isLoop(int id);
    static void setLoop(int id, bool loop);
    static void setVolume(int id, float volume);
    static void setCurrentTime(int id, float seconds);
    static void setFinishCallback(int id, Finish call);  // on the main thread, not after a `stop`
    static void uncache(const std::string& path);

    // The host's choice. The silent device lets sounds last as long as their file says, in stepped time.
    static void useSpeakers();
    static void useSilence();
    static void step(float seconds);  // by the director, once a frame
};

}  // namespace engine
