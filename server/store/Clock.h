#pragma once

#include <chrono>
#include <cstdint>
#include <string>

using Seconds = std::int64_t;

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
    void add(Seconds seconds) { skipped += seconds; }
    void stop();  // `now` and `steady` then always return the same time
    // Acts as if somebody had changed the time of the machine: `steady` does not notice it.
    void jumpBy(Seconds seconds) { clockError += seconds; }
    void reset() { skipped = clockError = 0; }

private:
    using Real = std::chrono::system_clock;
    using Steady = std::chrono::steady_clock;
    int speed;  // 0 while the clock is stopped
    Real::time_point start = Real::now();
    Steady::time_point steadyStart = Steady::now();
    Seconds skipped = 0;     // simulated time, in `now` and `steady`
    Seconds clockError = 0;  // of the machine's clock; in `now`, but not in `steady`
};

// The calendar. Days and weeks start at midnight in the server's time zone, weeks on Monday.

int dayOf(Seconds time);  // for example 20260301; a later day is a larger number
Seconds nextMidnight(Seconds time);
Seconds nextMonday(Seconds time);

// Returns "2026-03-01 18:30:00" in UTC, the format of tables and replies.
std::string utcText(Seconds time);
