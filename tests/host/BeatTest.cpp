// `Beat` turns the real time between two frames into game time, which only passes in whole sixtieths of a
// second.
#include "host/Beat.h"

#include <gtest/gtest.h>

#include <vector>

TEST(BeatTest, RealTimeBecomesWholeSixtiethsOfASecond) {
    struct Case {
        const char* name;
        std::vector<double> milliseconds;  // real time between two frames; the list is repeated
        // Game time, in sixtieths of a second
        int leastPerFrame, mostPerFrame;
        int perRealSecond;
        int least = 1;  // if less time has passed, it is added to the next frame
    };
    const Case cases[] = {
        {"an unsteady screen of 60 Hz", {16, 17, 17, 16, 17.5, 16.5}, 1, 1, 60},
        {"144 Hz", {1000 / 144.0}, 0, 1, 60},
        {"75 Hz", {1000 / 75.0}, 0, 1, 60},
        {"30 Hz", {1000 / 30.0}, 2, 2, 60},
        {"on a slow machine, the game runs slower", {100}, 4, 4, 40},
        {"every other frame is enough", {1000 / 60.0}, 0, 2, 60, 2},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Beat beat;
        int total = 0;
        double passed = 0;
        for (size_t i = 0; passed < 999.9; ++i) {
            const double milliseconds = c.milliseconds[i % c.milliseconds.size()];
            passed += milliseconds;
            const int sixtieths = beat.add(milliseconds / 1000, c.least);
            EXPECT_GE(sixtieths, c.leastPerFrame);
            EXPECT_LE(sixtieths, c.mostPerFrame);
            total += sixtieths;
        }
        EXPECT_NEAR(total, c.perRealSecond, 1);
    }
}
