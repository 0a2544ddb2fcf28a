#pragma once

#include <algorithm>
#include <chrono>
#include <thread>

#include "engine/scene/Director.h"

// Lets the game's time run so many times as fast as the real one, with the server's.
class Pace {
public:
    static constexpr double step = 2.0 / 60;  // seconds of the game in a frame

    explicit Pace(int speed) : beat(static_cast<long>(step * 1e6 / speed)) {}

    void frame() {
        engine::Director::getInstance()->step(static_cast<float>(step));
        due = std::max(due + beat, Clock::now() - std::chrono::milliseconds(100));
        std::this_thread::sleep_until(due);
    }

private:
    using Clock = std::chrono::steady_clock;
    std::chrono::microseconds beat;
    Clock::time_point due = Clock::now();
};
