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
    void add(Seconds seconds) { simulatedOffset += seconds; }
    void stop();  // `now` and `steady` then always return the same time
    // Simulates a change of the machine's time, which affects `now`, but not `steady`.
    void jumpBy(Seconds seconds) { machineOffset += seconds; }
    void reset() { simulatedOffset = machineOffset = 0; }

private:
    using Real = std::chrono::system_clock;
    using Steady = std::chrono::steady_clock;
    int speed;  // 0 while the clock is stopped
    Real::time_point start = Real::now();
    Steady::time_point steadyStart = Steady::now();
    Seconds simulatedOffset = 0;  // by `set` and `add`; affects `now` and `steady`
    Seconds machineOffset = 0;    // by `jumpBy`; affects only `now`
};

// The calendar. Days and weeks start at midnight in the server's time zone, weeks on Monday.

int dayOf(Seconds time);  // for example 20260301; a later day is a larger number
Seconds nextMidnight(Seconds time);
Seconds nextMonday(Seconds time);

// Returns "2026-03-01 18:30:00" in UTC, the format of tables and replies.
std::string utcText(Seconds time);
