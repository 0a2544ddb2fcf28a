/*
 * Sets several frame sizes and checks where the design appears in the frame and which design point
 * belongs to a pixel.
 */
#include <gtest/gtest.h>

#include "engine/scene/View.h"

namespace engine {
namespace {

TEST(ViewTest, TheWholeDesignIsShownAndTouchesAreConvertedToItsCoordinates) {
    struct Case {
        const char* what;
        Size frame;
        Rect shown;
        Vec2 pixel, design;  // the same point, relative to the upper left and to the lower left corner
    };
    // Spare space is split evenly: a height of 950 leaves 200, so the design starts at 100. Pixel
    // row 150 is then 50 below its top, and 750 - 50 = 700.
    const Case cases[] = {
        {"as designed", {1334, 750}, {0, 0, 1334, 750}, {100, 50}, {100, 700}},
        {"twice as large", {2668, 1500}, {0, 0, 2668, 1500}, {200, 100}, {100, 700}},
        {"too high", {1334, 950}, {0, 100, 1334, 750}, {100, 150}, {100, 700}},
        {"too wide, on the border", {1534, 750}, {100, 0, 1334, 750}, {90, 750}, {-10, 0}},
    };
    // The frame size is shared by all tests, so it is restored at the end.
    Size before = View::getFrameSize();
    for (const Case& c : cases) {
        View::setFrameSize(c.frame);
        EXPECT_EQ(View::viewport(), c.shown) << c.what;
        EXPECT_EQ(View::toDesign(c.pixel), c.design) << c.what;
    }
    View::setFrameSize(before);
}

}  // namespace
}  // namespace engine
