#include "host/Beat.h"

#include <gtest/gtest.h>

#include <vector>

TEST(BeatTest, RealTimeBecomesWholeSixtieths) {
    struct Case {
        const char* what;
        std::vector<double> milliseconds;  // between the frames, again and again for a second
        int least, most, all;
        int wanted = 1;  // in one frame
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
        int all = 0;
        double passed = 0;
        for (size_t i = 0; passed < 999.9; ++i) {
            double next = c.milliseconds[i % c.milliseconds.size()];
            passed += next;
            int sixtieths = beat.add(next / 1000, c.wanted);
            EXPECT_GE(sixtieths, c.least) << c.what;
            EXPECT_LE(sixtieths, c.most) << c.what;
            all += sixtieths;
        }
        EXPECT_NEAR(all, c.all, 1) << c.what;
    }
}
