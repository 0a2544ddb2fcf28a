#pragma once

#include <optional>

// Measures how many frames the window shows per second.
class FrameCounter {
public:
    // Must be called after each frame, with the time in milliseconds. Returns the result once a second, and
    // nothing in between.
    std::optional<int> count(unsigned now) {
        ++frames;
        const unsigned milliseconds = now - start;
        if (milliseconds < 1000) return std::nullopt;
        const int framesPerSecond = frames * 1000 / static_cast<int>(milliseconds);
        start = now;
        frames = 0;
        return framesPerSecond;
    }

private:
    int frames = 0;
    unsigned start = 0;
};
