#include "host/Beat.h"

#include <gtest/gtest.h>

#include <vector>

TEST(BeatTest, RealTimeBecomesWholeSixtiethsOfASecond) {
    struct Case {
        const char* name;
        std::vector<double> milliseconds;  // between frames, repeated for a second
        int least, most;                   // sixtieths in one frame
        int total;
        int wanted = 1;
    };
    const Case cases[] = {
        {"an unsteady screen of 60 Hz", {16, 17, 17, 16, 17.5, 16.5}, 1, 1, 60},
        {"144 Hz", {1000 / 144.0}, 0, 1, 60},
        {"75 Hz", {1000 / 75.0}, 0, 1, 60},
        {"30 Hz", {1000 / 30.0}, 2, 2, 60},
        {"a slow machine runs slower", {100}, 4, 4, 40},
        {"every other frame is enough", {1000 / 60.0}, 0, 2, 60, 2},
    };
    for (const Case& c : cases) {
        Beat beat;
        int total = 0;
        double passed = 0;
        for (size_t i = 0; passed < 999.9; ++i) {
            double next = c.milliseconds[i % c.milliseconds.size()];
            passed += next;
            int sixtieths = beat.add(next / 1000, c.wanted);
            EXPECT_GE(sixtieths, c.least) << c.name;
            EXPECT_LE(sixtieths, c.most) << c.name;
            total += sixtieths;
        }
        EXPECT_NEAR(total, c.total, 1) << c.name;
    }
}
