#pragma once

#include <chrono>
#include <cstdint>
#include <random>
#include <string>
#include <vector>

#include "store/Player.h"

// The server's clock. Tests set it, move it on or let it run faster; what waits for a time follows.
//
// The machine's own clock may be set at any time. `steady` only goes on: by it one measures how long
// something lasts, such as a silence.
class Clock {
public:
    explicit Clock(int speed = 1) : speed(speed) {}

    Seconds now() const;
    Seconds steady() const;
    void set(Seconds time);
    void add(Seconds seconds) { offset += seconds; }
    void stop();  // it shows this second from now on
    void reset() { offset = jump = 0; }
    void jumpBy(Seconds seconds) { jump += seconds; }  // as if the machine's clock were set

private:
    using Real = std::chrono::system_clock;
    using Steady = std::chrono::steady_clock;
    int speed;
    Real::time_point start = Real::now();
    Steady::time_point steadyStart = Steady::now();
    Seconds offset = 0, jump = 0;
};

// Days and weeks begin at midnight of the server's time zone, weeks on Monday.
int dayOf(Seconds time);
Seconds nextMidnight(Seconds time);
Seconds nextMonday(Seconds time);
// "2026-03-01 18:30:00" in UTC: so times travel as text and stand in the tables.
std::string textOf(Seconds time);

// Every draw of the server. Seeded by a test, it draws the same again.
class Dice {
public:
    Dice() : source(std::random_device{}()) {}

    void seed(std::uint64_t value) { source.seed(value); }
    // 0 to `count` - 1; 0 when there is nothing to choose from.
    int below(int count) {
        return count > 0 ? static_cast<int>(source() % static_cast<std::uint64_t>(count)) : 0;
    }
    int between(int least, int most) { return least + below(most - least + 1); }
    // The place in a list of weights that was hit.
    int weighted(const std::vector<int>& weights);
    template <class T>
    T pick(const std::vector<T>& items) {
        return items.empty() ? T() : items[static_cast<std::size_t>(below(static_cast<int>(items.size())))];
    }

private:
    std::mt19937_64 source;
};
