// `Beat` turns the real time between two frames into game time, which only passes in whole sixtieths of a
// second.
#include "host/Beat.h"

#include <gtest/gtest.h>

#include <vector>

TEST(BeatTest, GameTimeAdvancesInSixtiethsOfASecond) {
    struct Case {
        const char* name;
        std::vector<double> milliseconds;  // real time between two frames; the list is repeated
        // Game time, in sixtieths of a second
        int fewestPerFrame, mostPerFrame;
        int perRealSecond = 60;
        int least = 1;  // the minimum for a frame; less time is added to the next frame
    };
    const Case cases[] = {
        {.name = "an unsteady screen of 60 Hz",
         .milliseconds = {16, 17, 17, 16, 17.5, 16.5},
         .fewestPerFrame = 1,
         .mostPerFrame = 1},
        {.name = "144 Hz", .milliseconds = {1000 / 144.0}, .fewestPerFrame = 0, .mostPerFrame = 1},
        {.name = "75 Hz", .milliseconds = {1000 / 75.0}, .fewestPerFrame = 0, .mostPerFrame = 1},
        {.name = "30 Hz", .milliseconds = {1000 / 30.0}, .fewestPerFrame = 2, .mostPerFrame = 2},
        {.name = "on a slow machine, the game runs slower",
         .milliseconds = {100},
         .fewestPerFrame = 4,
         .mostPerFrame = 4,
         .perRealSecond = 40},
        {.name = "every other frame is enough",
         .milliseconds = {1000 / 60.0},
         .fewestPerFrame = 0,
         .mostPerFrame = 2,
         .least = 2},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        constexpr double oneSecond = 999.9;  // milliseconds; below 1000 because of rounding errors
        Beat beat;
        int total = 0;
        double passed = 0;
        for (size_t frame = 0; passed < oneSecond; ++frame) {
            const double milliseconds = test.milliseconds[frame % test.milliseconds.size()];
            passed += milliseconds;
            const int sixtieths = beat.add(milliseconds / 1000, test.least);
            EXPECT_GE(sixtieths, test.fewestPerFrame);
            EXPECT_LE(sixtieths, test.mostPerFrame);
            total += sixtieths;
        }
        EXPECT_NEAR(total, test.perRealSecond, 1);
    }
}
