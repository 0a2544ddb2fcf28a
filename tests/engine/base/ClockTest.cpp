#include "engine/base/Clock.h"

#include <gtest/gtest.h>

#include <optional>

using namespace engine;

namespace {

constexpr long moment = 1777887000;  // 2026-05-04 09:30 in UTC

// Changes the time zone of this program until the end of the test.
class TemporaryTimeZone {
public:
    TemporaryTimeZone() {
        if (const char* zone = getenv("TZ")) before = zone;
    }
    ~TemporaryTimeZone() {
        before ? setenv("TZ", before->c_str(), 1) : unsetenv("TZ");
        tzset();
    }
    void set(const char* zone) {
        setenv("TZ", zone, 1);
        tzset();
    }

private:
    std::optional<std::string> before;
};

TEST(Clock, ConvertsTimesToTheLocalTimeZone) {
    struct Case {
        const char *zone, *localTime;
    };
    // The number in a zone's name is added to the local time to get UTC.
    const Case cases[] = {{"UTC0", "2026.05.04 09:30:00"},
                          {"HST10", "2026.05.03 23:30:00"},
                          {"NZST-12", "2026.05.04 21:30:00"}};
    TemporaryTimeZone zone;
    for (const Case& c : cases) {
        zone.set(c.zone);
        EXPECT_EQ(timeToText(moment, "%Y.%m.%d %H:%M:%S"), c.localTime) << c.zone;
    }
}

TEST(Clock, ReadsTimesInUtc) {
    TemporaryTimeZone zone;
    zone.set("HST10");
    EXPECT_EQ(timeFromText("2026-05-04 09:30:00"), moment);
    EXPECT_EQ(timeFromText("tomorrow"), 0) << "not a time";
}

}  // namespace
