#pragma once

#include <algorithm>
#include <string>

#include "engine/audio/Audio.h"

// Returns how many times this sound is playing at the moment.
inline long heard(const std::string& sound) {
    return std::ranges::count_if(engine::Audio::playing(),
                                 [&](const std::string& path) { return path.ends_with("/" + sound); });
}

// Returns an MP3 frame, the smallest part of a sound: a four-byte header with the format, followed by
// silence.
inline std::string silentFrame() {
    return std::string("\xff\xfb\x90\x00", 4) + std::string(413, '\0');
}

// Returns an MP3 file with one second of silence.
inline std::string silentSecond() {
    constexpr int framesPerSecond = 39;
    std::string file;
    for (int i = 0; i < framesPerSecond; ++i) file += silentFrame();
    return file;
}
