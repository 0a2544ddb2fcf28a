#pragma once

#include <atomic>

namespace engine {

// Work that another thread does for the game: it holds one of these until its last call on the main thread
// has run. Who moves the time by hand lets it stand still meanwhile.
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
