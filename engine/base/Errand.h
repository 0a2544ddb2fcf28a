#pragma once

#include <atomic>

namespace engine {

// Background work in progress. Code that starts work on another thread keeps an `Errand` until the last
// callback of that work has run on the main thread. Tests and scripts that control the game's time pause it
// while any errand is under way.
class Errand {
public:
    Errand() { ++present; }
    ~Errand() { --present; }
    Errand(const Errand&) = delete;
    Errand& operator=(const Errand&) = delete;

    static int underWay() { return present; }

private:
    static inline std::atomic<int> present{0};
};

}  // namespace engine
