#include "engine/base/Clock.h"

#include <chrono>
#include <ctime>

namespace engine {
namespace {

Clock* replacement = nullptr;

}  // namespace

Clock& Clock::current() {
    static Clock systemClock;
    return replacement ? *replacement : systemClock;
}

void Clock::use(Clock* clock) {
    replacement = clock;
}

// Returns the system time at the start of the program plus the time that has passed since then, including the
// time in standby. So players cannot shorten a countdown by changing the system time.
int64_t Clock::microseconds() {
    using namespace std::chrono;
    auto sinceBoot = [] {
        timespec time{};
        clock_gettime(CLOCK_BOOTTIME, &time);
        return int64_t{time.tv_sec} * 1000000 + time.tv_nsec / 1000;
    };
    static const int64_t bootTime =
        duration_cast<std::chrono::microseconds>(system_clock::now().time_since_epoch()).count() -
        sinceBoot();
    return bootTime + sinceBoot();
}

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
