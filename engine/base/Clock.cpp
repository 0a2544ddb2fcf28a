// The game's clock, which ignores changes of the system time, and the conversion of times to and from text.
#include "engine/base/Clock.h"

#include <ctime>

namespace engine {
namespace {

Clock* replacement = nullptr;

int64_t toMicroseconds(const timespec& time) {
    return int64_t{time.tv_sec} * 1000000 + time.tv_nsec / 1000;
}

int64_t systemMicroseconds() {
    timespec time{};
    clock_gettime(CLOCK_REALTIME, &time);
    return toMicroseconds(time);
}

int64_t microsecondsSinceBoot() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return toMicroseconds(time);
}

}  // namespace

Clock& Clock::current() {
    static Clock systemClock;
    return replacement ? *replacement : systemClock;
}

void Clock::use(Clock* clock) {
    replacement = clock;
}

// Reads the system time only once, at the first call, and then adds the time that has passed, including the
// time in standby. So players cannot shorten a countdown by changing the system time while the game is
// running.
int64_t Clock::microseconds() {
    static const int64_t systemTimeAtBoot = systemMicroseconds() - microsecondsSinceBoot();
    return systemTimeAtBoot + microsecondsSinceBoot();
}

// These functions use different time zones: players see their local time, while the server sends times in
// UTC.

std::string timeToText(long seconds, const char* pattern) {
    std::time_t time = seconds;
    std::tm parts{};
    localtime_r(&time, &parts);
    char text[128];
    return {text, std::strftime(text, sizeof text, pattern, &parts)};
}

long timeFromText(const std::string& text) {
    std::tm parts{};
    if (!strptime(text.c_str(), "%Y-%m-%d %H:%M:%S", &parts)) return 0;
    return timegm(&parts);
}

}  // namespace engine
