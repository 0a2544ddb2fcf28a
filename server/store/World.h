#pragma once

#include <chrono>
#include <cstdint>
#include <random>
#include <string>
#include <vector>

#include "store/Player.h"

// The server's clock. Tests can set it, stop it or make it run faster.
//
// Use `now` for dates, and `steady` to measure how long something lasts: somebody may change the time of the
// machine, but `steady` never jumps.
class Clock {
public:
    explicit Clock(int speed = 1) : speed(speed) {}

    Seconds now() const;
    Seconds steady() const;
    void set(Seconds time);
    void add(Seconds seconds) { offset += seconds; }
    void stop();  // keeps showing the current second
    void reset() { offset = jump = 0; }
    void jumpBy(Seconds seconds) { jump += seconds; }  // as if somebody had changed the machine's clock

private:
    using Real = std::chrono::system_clock;
    using Steady = std::chrono::steady_clock;
    int speed;
    Real::time_point start = Real::now();
    Steady::time_point steadyStart = Steady::now();
    Seconds offset = 0, jump = 0;
};

// Days and weeks start at midnight in the server's time zone, weeks on Monday.
int dayOf(Seconds time);
Seconds nextMidnight(Seconds time);
Seconds nextMonday(Seconds time);
// Returns "2026-03-01 18:30:00" in UTC, the format of tables and replies.
std::string textOf(Seconds time);

// The source of all random numbers. With the same seed, it returns the same numbers again.
class Dice {
public:
    Dice() : source(std::random_device{}()) {}

    void seed(std::uint64_t value) { source.seed(value); }
    // Returns a number from 0 to `count` - 1, or 0 if `count` is 0.
    int below(int count) {
        return count > 0 ? static_cast<int>(source() % static_cast<std::uint64_t>(count)) : 0;
    }
    int between(int least, int most) { return least + below(most - least + 1); }
    // Returns a random index. Each weight is the relative chance of its own index.
    int weighted(const std::vector<int>& weights);
    template <class T>
    T pick(const std::vector<T>& items) {
        return items.empty() ? T() : items[static_cast<std::size_t>(below(static_cast<int>(items.size())))];
    }

private:
    std::mt19937_64 source;
};
