#pragma once

#include <chrono>
#include <cmath>

// Converts real time into whole sixtieths of a second. The game only ever advances by these steps, so its
// timers behave the same on every screen.
class Beat {
public:
    // The longest step of a single frame, in sixtieths of a second. If frames take longer than this, the game
    // slows down.
    static constexpr int most = 4;

    // Returns how many sixtieths of a second have passed since the last call, or 0 if fewer than `least` have
    // passed. The remainder counts towards the next result.
    int take(int least = 1) {
        auto now = Clock::now();
        double passed = std::chrono::duration<double>(now - last).count();
        last = now;
        return add(passed, least);
    }
    // Like `take`, but for a given time instead of the time since the last call.
    int add(double seconds, int least = 1) {
        unusedSixtieths += seconds * 60;
        double whole = std::round(unusedSixtieths);
        if (whole < least) return 0;
        unusedSixtieths = whole > most ? 0 : unusedSixtieths - whole;
        return static_cast<int>(std::fmin(whole, most));
    }
    // Ignores the time since the last call, for example after a pause or after a screen was created.
    void restart() {
        last = Clock::now();
        unusedSixtieths = 0;
    }

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point last = Clock::now();
    double unusedSixtieths = 0;  // below 0 if the last result was rounded up
};
