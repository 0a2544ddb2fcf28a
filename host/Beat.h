#pragma once

#include <chrono>
#include <cmath>

// Turns real time into whole sixtieths of a second, so that the game's own times come out even.
class Beat {
public:
    static constexpr int most = 4;  // a slower machine slows the game down

    // How many have passed since the last call, 0 until there are `least`; what is over or short goes into
    // the next one.
    int take(int least = 1) {
        auto now = Clock::now();
        double passed = std::chrono::duration<double>(now - last).count();
        last = now;
        return add(passed, least);
    }
    int add(double seconds, int least = 1) {
        rest += seconds * 60;
        double whole = std::round(rest);
        if (whole < least) return 0;
        rest = whole > most ? 0 : rest - whole;
        return static_cast<int>(std::fmin(whole, most));
    }
    // Forgets the time that has passed: a screen was built, or the game slept.
    void restart() {
        last = Clock::now();
        rest = 0;
    }

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point last = Clock::now();
    double rest = 0;
};
