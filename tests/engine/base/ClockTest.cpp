#include "engine/base/Clock.h"

#include <gtest/gtest.h>

#include <optional>

using namespace engine;

namespace {

// Changes the time zone of this program until the end of the test.
class TimeZone {
public:
    TimeZone() {
        if (const char* zone = getenv("TZ")) before = zone;
    }
    ~TimeZone() {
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
    constexpr long moment = 1777887000;  // 2026-05-04 09:30 in UTC
    const std::pair<const char*, const char*> places[] = {{"UTC0", "2026.05.04 09:30:00"},
                                                          {"HST10", "2026.05.03 23:30:00"},
                                                          {"NZST-12", "2026.05.04 21:30:00"}};
    TimeZone zone;
    for (const auto& [name, shown] : places) {
        zone.set(name);
        EXPECT_EQ(timeToText(moment, "%Y.%m.%d %H:%M:%S"), shown) << name;
    }
}

TEST(Clock, ReadsTimesInUtc) {
    EXPECT_EQ(timeFromText("2026-05-04 09:30:00"), 1777887000);
    EXPECT_EQ(timeFromText("tomorrow"), 0) << "not a time";
}

}  // namespace
