#pragma once

#include <algorithm>
#include <chrono>
#include <thread>

#include "engine/scene/Director.h"

// Runs the game at a multiple of real time. This is for bots that play on a server, whose clock runs at the
// same speed.
class Pace {
public:
    static constexpr double frameSeconds = 2.0 / 60;  // of game time

    explicit Pace(int speed) : frameTime(static_cast<long>(frameSeconds * 1e6 / speed)) {}

    // Runs one frame and waits until the next one is due. After a delay, the game catches up at most 100 ms.
    void runFrame() {
        engine::Director::getInstance()->step(static_cast<float>(frameSeconds));
        nextFrame = std::max(nextFrame + frameTime, Clock::now() - std::chrono::milliseconds(100));
        std::this_thread::sleep_until(nextFrame);
    }

private:
    using Clock = std::chrono::steady_clock;
    std::chrono::microseconds frameTime;  // real time between two frames
    Clock::time_point nextFrame = Clock::now();
};
