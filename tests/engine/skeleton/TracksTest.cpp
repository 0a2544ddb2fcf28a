// Tracks contain the keyframes of one part of an animation. A keyframe is a list: the frame, the value, and
// optionally the easing of the movement that ends at this keyframe.
#include <gtest/gtest.h>

#include "engine/io/JsonFile.h"
#include "engine/skeleton/Tracks.h"

using namespace engine;

namespace {

// Wraps the given object as the member "part" of a small file, because Tracks::read takes a part
// of a parsed file and not text.
Tracks read(const std::string& json) {
    const auto file = JsonFile::parse(R"({"part": )" + json + "}", "tracks", "test");
    return Tracks::read(file->top().part("part"));
}

TEST(TracksTest, ValuesFollowTheEasingOfTheirKeyframes) {
    const Tracks tracks = read(R"({"turn": [[10, 0], [20, 100], [30, 0, "in"], [40, 100, "out"],
        [50, 0, "both"], [60, 9, "hold"]]})");
    struct Case {
        const char* what;
        float frame, degrees;
    };
    // The easing belongs to the keyframe where a movement ends. At frame 25, half the time from 20
    // to 30 has passed, and "in" squares it: 0.5 * 0.5 = 0.25 of the way. At 42.5, a quarter of
    // the time gives 3 * 0.25² - 2 * 0.25³ = 0.15625 of the way from 100 to 0, which is 84.375.
    const Case cases[] = {
        {"before the first keyframe", 0, 0},
        {"evenly", 15, 50},
        {"at a keyframe", 20, 100},
        {"faster and faster: a quarter of the way from 100 to 0", 25, 75},
        {"slower and slower: three quarters of the way from 0 to 100", 35, 75},
        {"both: a slow start", 42.5f, 84.375f},
        {"both: the middle", 45, 50},
        {"held until the next keyframe", 59.9f, 0},
        {"after the last keyframe", 99, 9},
    };
    for (const Case& c : cases) EXPECT_FLOAT_EQ(tracks.degrees.at(c.frame), c.degrees) << c.what;
    EXPECT_EQ(tracks.lastFrame(), 60);
}

TEST(TracksTest, AValueCanJumpAtAKeyframe) {
    // Two keyframes may share a frame. The later one in the list counts from frame 60 on, so the 9
    // is not seen there.
    const Tracks tracks = read(R"({"turn": [[0, 0], [60, 9, "hold"], [60, 5]]})");
    EXPECT_FLOAT_EQ(tracks.degrees.at(59.9f), 0);
    EXPECT_FLOAT_EQ(tracks.degrees.at(60), 5);
}

TEST(TracksTest, OnlyPositionsAndColoursChangeGradually) {
    const Tracks tracks = read(R"({"at": [[0, [0, 0]], [10, [10, -20]]],
        "color": [[0, [0, 0, 0]], [10, [100, 200, 50]]],
        "visible": [[0, false], [10, true]],
        "picture": [[0, "one"], [10, "two"]]})");
    EXPECT_EQ(tracks.position.at(5), Vec2(5, -10));
    // Frame 5 is halfway. A colour of three numbers is opaque.
    EXPECT_EQ(tracks.color.at(5), Color4B(50, 100, 25, 255));
    EXPECT_FALSE(tracks.visible.at(9.9f));
    EXPECT_TRUE(tracks.visible.at(10));
    EXPECT_EQ(tracks.picture.at(9.9f), "one");
}

}  // namespace
