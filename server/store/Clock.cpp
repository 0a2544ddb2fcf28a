// The server's clock and calendar. The clock normally shows the time of the machine, but tests can change it.
#include "store/Clock.h"

#include <ctime>

namespace {

std::tm localDate(Seconds time) {
    const auto seconds = static_cast<std::time_t>(time);
    std::tm date{};
    localtime_r(&seconds, &date);
    return date;
}

// Returns the start of the day that is `daysLater` days after `time`.
Seconds startOfDay(Seconds time, int daysLater) {
    std::tm date = localDate(time);
    date.tm_mday += daysLater;
    date.tm_hour = date.tm_min = date.tm_sec = 0;
    date.tm_isdst = -1;  // `mktime` finds out whether this day has daylight saving time
    return std::mktime(&date);
}

}  // namespace

Seconds Clock::now() const {
    const auto time = start + (Real::now() - start) * speed;
    return Real::to_time_t(time) + simulatedOffset + machineOffset;
}

Seconds Clock::steady() const {
    const auto passed = (Steady::now() - steadyStart) * speed;
    return Real::to_time_t(start) + std::chrono::duration_cast<std::chrono::seconds>(passed).count() +
           simulatedOffset;
}

// Also changes `steady`, as if the time in between had really passed.
void Clock::set(Seconds time) {
    simulatedOffset += time - now();
}

void Clock::stop() {
    const Seconds time = now();
    speed = 0;  // puts the clock back to its start
    set(time);
}

// Returns the date as a number, for example 20260301. These numbers can be compared, but not subtracted.
int dayOf(Seconds time) {
    const std::tm date = localDate(time);
    return (date.tm_year + 1900) * 10000 + (date.tm_mon + 1) * 100 + date.tm_mday;
}

Seconds nextMidnight(Seconds time) {
    return startOfDay(time, 1);
}

Seconds nextMonday(Seconds time) {
    const int weekday = localDate(time).tm_wday;  // 0 is Sunday
    const int daysLater = weekday == 0 ? 1 : 8 - weekday;
    return startOfDay(time, daysLater);
}

std::string utcText(Seconds time) {
    const auto seconds = static_cast<std::time_t>(time);
    std::tm date{};
    gmtime_r(&seconds, &date);
    char text[32];
    std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &date);
    return text;
}
