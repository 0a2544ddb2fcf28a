#pragma once

#include <chrono>
#include <functional>
#include <thread>

// Waits in real time until the condition is true, for example until another process has done something.
// Returns false if this takes too long.
inline bool waitFor(const std::function<bool()>& condition,
                    std::chrono::seconds timeout = std::chrono::minutes(1)) {
    const auto deadline = std::chrono::steady_clock::now() + timeout;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > deadline) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return true;
}
