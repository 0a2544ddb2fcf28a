#include "engine/base/Clock.h"

#include <chrono>
#include <ctime>

namespace engine {
namespace {

Clock* replacement = nullptr;

}  // namespace

Clock& Clock::current() {
    static Clock machine;
    return replacement ? *replacement : machine;
}

void Clock::use(Clock* clock) {
    replacement = clock;
}

int64_t Clock::microseconds() {
    using namespace std::chrono;
    return duration_cast<std::chrono::microseconds>(system_clock::now().time_since_epoch()).count();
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
    parts.tm_isdst = -1;
    if (!strptime(text.c_str(), "%Y-%m-%d %H:%M:%S", &parts)) return 0;
    return std::mktime(&parts);
}

}  // namespace engine
