#pragma once

#include <cstdint>
#include <string>

namespace engine {

// The time of day. Replaceable as a whole, so that a test decides what time it is.
class Clock {
public:
    virtual ~Clock() = default;

    static Clock& current();
    static void use(Clock*);  // null: the machine's own clock again

    long seconds() { return static_cast<long>(microseconds() / 1000000); }
    virtual int64_t microseconds();  // since 1970
};

// The time of the player's own place as text, by a strftime pattern such as "%Y.%m.%d %H:%M:%S".
std::string timeToText(long seconds, const char* pattern);
// Reads "%Y-%m-%d %H:%M:%S", which means the same moment everywhere (UTC); 0 when the text is no such time.
long timeFromText(const std::string& text);

}  // namespace engine
