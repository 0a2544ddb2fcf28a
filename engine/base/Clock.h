#pragma once

#include <cstdint>
#include <string>

namespace engine {

// The time of day. Tests replace the clock to set the time themselves.
class Clock {
public:
    virtual ~Clock() = default;

    static Clock& current();
    static void use(Clock*);  // null restores the machine's own clock

    long seconds() { return static_cast<long>(microseconds() / 1000000); }
    virtual int64_t microseconds();  // since 1970
};

// Formats a moment in the player's time zone, with a strftime pattern such as "%Y.%m.%d %H:%M:%S".
std::string timeToText(long seconds, const char* pattern);
// Reads a UTC time in the form "%Y-%m-%d %H:%M:%S". Returns 0 if the text is invalid.
long timeFromText(const std::string& text);

}  // namespace engine
