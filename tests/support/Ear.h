#pragma once

#include <algorithm>
#include <string>

#include "engine/audio/Audio.h"
#include "engine/base/NotificationCenter.h"

// Hears one message.
struct Ear : engine::Ref {
    Ear() = default;
    explicit Ear(const char* message) {
        engine::NotificationCenter::getInstance()->addObserver(this, &Ear::hear, message);
    }
    void hear(engine::Ref*) { ++heard; }
    int heard = 0;
};

// How often this sound plays now.
inline long heard(const std::string& sound) {
    return std::ranges::count_if(engine::Audio::playing(),
                                 [&](const std::string& path) { return path.ends_with("/" + sound); });
}

// A sound file that lasts a second.
inline std::string silentSecond() {
    const std::string frame = std::string("\xff\xfb\x90\x00", 4) + std::string(413, '\0');
    std::string file;
    for (int i = 0; i < 39; ++i) file += frame;
    return file;
}
