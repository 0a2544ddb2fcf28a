#pragma once

#include <string>

// Functions that put into words how much time is left.

struct Countdown {
    int days = 0, hours = 0, minutes = 0, seconds = 0;
};
Countdown splitCountdown(long seconds);  // treats negative values as 0
long secondsUntil(long moment);          // by the server's clock; never negative

// The keys of the texts for (days, hours, minutes), (hours, minutes), (minutes, seconds) and (seconds).
// If `days` is null, days are shown as hours.
struct CountdownKeys {
    const char *days, *hours, *minutes, *seconds;
};
std::string countdownWords(long seconds, const CountdownKeys& keys);
std::string clockWords(long seconds);  // "30:05:09"
