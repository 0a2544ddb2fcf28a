// Skeletal animations: pictures on parts that move together. In the example, a glow turns around a hub, and a
// star appears after 20 of 30 frames.
#include <cmath>

#include "engine/UiFixture.h"

using namespace engine;

namespace {

constexpr int atlasSize = 64;
// A frame is given as x, y, width and height: the star starts at x = 20, right of the glow, and
// measures 8 x 8.
constexpr const char* atlas =
    R"({"picture": "atlas.png", "frames": {"glow": [0, 0, 20, 10], "star": [20, 0, 8, 8]}})";
// Tracks are lists of frame and value. The hub's angle and opacity change gradually between their
// two entries, while `visible` switches at frame 20. The glow is attached to the hub and follows
// it, but the star has no parent. "rest" changes no part.
constexpr const char* burst = R"({
  "parts": [
    {"name": "hub", "at": [100, 0]},
    {"name": "glow", "in": "hub", "picture": "glow", "at": [0, 50], "opacity": 128, "blend": "add"},
    {"name": "star", "picture": "star", "anchor": [0, 0], "visible": false}
  ],
  "animations": {
    "burst": {"length": 30, "tracks": {
      "hub": {"turn": [[0, 0], [30, 90]], "opacity": [[0, 255], [30, 0]]},
      "star": {"visible": [[0, false], [20, true]]}}},
    "rest": {"length": 10}
  }
})";

struct SpineTest : UiTest {
    // The files must exist before a skeleton is created. Derived fixtures can therefore create one
    // in a member initializer, which runs after this constructor.
    SpineTest() {
        writePicture("atlas.png", atlasSize, atlasSize);
        write("a.atlas", atlas);
        write("a.json", burst);
    }
    // Returns null if the skeleton cannot be created. Tests that set their own listeners replace
    // the ones from here, and `ends` or `passes` then no longer count.
    Spine* add(float scale = 1) {
        Spine* spine = Spine::create(folder + "a.json", folder + "a.atlas", scale);
        if (spine) {
            scene->addChild(spine);
            spine->setEndListener([this](int track) { ends.push_back(track); });
            spine->setCompleteListener([this](int) { ++passes; });
        }
        return spine;
    }
    std::vector<int> ends;  // the tracks whose animation has ended
    int passes = 0;         // how many times an animation has reached its last frame
    // Must match the lengths in `burst`.
    static constexpr int burstFrames = 30, restFrames = 10;
};

// Drawing

struct DrawnSpineTest : SpineTest {
    DrawnSpineTest() { spine->setPosition({10, 20}); }
    // Each picture is recorded as four corners.
    size_t pictures() const { return recorder.corners.size() / 4; }
    // Returns the middle of a picture. Pictures are in the order in which they are drawn.
    Vec2 middleOf(size_t picture) const {
        const Vertex* corners = &recorder.corners[picture * 4];
        // Corners 0 and 3 lie diagonally opposite each other, so their average is the middle, even
        // if the picture is turned.
        return (corners[0].position + corners[3].position) / 2;
    }
    static constexpr float scale = 2;
    Recorder& recorder = record();
    Spine* spine = add(scale);
};

TEST_F(DrawnSpineTest, NothingIsDrawnBeforeTheFirstAnimation) {
    step(3);
    EXPECT_TRUE(recorder.corners.empty());
}

TEST_F(DrawnSpineTest, PartsMoveAndFadeWithTheirParents) {
    spine->playOnce("burst");
    // At frame 15 of 30 the hub has made half of its turn and lost half of its opacity. The star
    // is still hidden.
    step(burstFrames / 2);
    ASSERT_EQ(pictures(), 1u) << "only the glow is visible";
    const float diagonal = std::sqrt(0.5f);  // the hub has turned clockwise by 45 degrees
    // The turn moves the glow from (0, 50) to about (35.4, 35.4) relative to the hub. With the
    // scale and the position of the node, its middle is at about (280.7, 90.7).
    EXPECT_NEAR(middleOf(0).x, 10 + scale * (100 + 50 * diagonal), 0.01);
    EXPECT_NEAR(middleOf(0).y, 20 + scale * (50 * diagonal), 0.01);
    EXPECT_EQ(recorder.corners[0].color.a, 128 / 2) << "half of its own opacity";
    EXPECT_EQ(recorder.materials.back().blend, BlendFunc::additive());
}

TEST_F(DrawnSpineTest, PartsCanAppearDuringTheAnimation) {
    spine->playOnce("burst");
    // Frame 25 is past the star's entry at frame 20. The star comes after the glow in the file and
    // is drawn as the second picture.
    step(burstFrames - 5);
    ASSERT_EQ(pictures(), 2u);
    // The anchor [0, 0] puts a corner of the star at the origin of the skeleton, so its middle is
    // half its size away: (10 + 8, 20 + 8) = (18, 28).
    EXPECT_EQ(middleOf(1), Vec2(10, 20) + Vec2(8, 8) / 2 * scale) << "the star has 8 x 8 points";
    // Corner 4 is the first one of the second picture.
    EXPECT_FLOAT_EQ(recorder.corners[4].textureCoordinate.x, 20.0f / atlasSize);
}

TEST_F(DrawnSpineTest, TheLastPoseStaysUntilTheNextAnimation) {
    spine->playOnce("burst");
    // Runs for twice the length of the animation. A part whose opacity has reached 0 is not drawn
    // at all, so the count drops to one.
    step(2 * burstFrames);
    EXPECT_EQ(pictures(), 1u) << "the glow has faded with its hub, and only the star is left";
    spine->playOnce("rest");
    step();
    EXPECT_EQ(recorder.corners[0].color.a, 128)
        << "the glow is back, because this animation does not change it";
}

// Listeners

TEST_F(SpineTest, ListenersAreCalledAtTheEndOfAnAnimation) {
    constexpr int track = 3;
    add()->setAnimation(track, "burst", /*loop=*/false);
    // One frame short of the end, nothing may have been reported. The next frame completes the
    // animation.
    step(burstFrames - 1);
    EXPECT_TRUE(ends.empty());
    step();
    EXPECT_EQ(ends, (std::vector{track}));
    // An animation that does not loop reports its end and its last frame only once, however long
    // its pose stays.
    step(burstFrames);
    EXPECT_EQ(ends.size(), 1u);
    EXPECT_EQ(passes, 1);
}

TEST_F(SpineTest, ALoopingAnimationContinuesWhileItIsHidden) {
    Spine* spine = add();
    spine->setVisible(false);
    spine->setTimeScale(3);
    spine->playForever("burst");
    // At triple speed, 30 frames cover 90 frames of the animation, which are three passes. A loop
    // completes each pass but never ends.
    step(burstFrames);
    EXPECT_EQ(passes, 3);
    EXPECT_TRUE(ends.empty());
}

TEST_F(SpineTest, AMissingAnimationEndsAtOnceSoTheGameDoesNotWait) {
    constexpr int track = 2;
    add()->setAnimation(track, "nonsense", /*loop=*/false);
    EXPECT_TRUE(ends.empty()) << "the listener is only called in the next frame";
    step();
    EXPECT_EQ(ends, (std::vector{track}));
    EXPECT_EQ(faults(), (std::vector<std::string>{"animation nonsense"}));
}

TEST_F(SpineTest, ListenersMayStartAnAnimationOrRemoveTheNode) {
    Spine* spine = add();
    int started = 0;
    spine->setCompleteListener(nullptr);  // listeners are optional
    // `spine` is captured by value and the counter by reference, so the counter must exist for as
    // long as the listener is called.
    spine->setEndListener([&, spine](int) {
        if (++started < 3) {
            spine->playOnce("rest");
        } else {
            spine->removeFromParent();
        }
    });
    spine->playOnce("rest");
    // Each run takes 10 frames and the next one starts without a gap, so the ends fall on frames
    // 10, 20 and 30. After 29 frames there have been two.
    step(3 * restFrames - 1);
    EXPECT_EQ(started, 2);
    step();
    EXPECT_EQ(started, 3);
    // The third call removed the node from within its own listener.
    EXPECT_TRUE(scene->getChildren().empty());
}

// Files

struct InvalidFileTest : SpineTest {
    struct Case {
        const char* what;
        std::string json, atlas;
    };

    // Returns the valid skeleton with one part replaced.
    static std::string burstWith(const std::string& replacement, const std::string& replaced) {
        // Only the first match is replaced. The text to be replaced must occur in `burst`, because
        // `replace` throws if `find` returns `npos`.
        std::string text = burst;
        return text.replace(text.find(replaced), replaced.size(), replacement);
    }
    // Loads the files and expects a report. Returns null if the skeleton cannot be shown.
    Spine* load(const Case& files) {
        // All cases use the same two file names, so nothing remembered from an earlier case may be
        // used here. Old reports are cleared too, or they would satisfy the check below.
        Spine::forget();
        Faults::clear();
        write("a.json", files.json);
        write("a.atlas", files.atlas);
        Spine* spine = add();
        EXPECT_FALSE(faults().empty());
        return spine;
    }
};

TEST_F(InvalidFileTest, ASkeletonWithAnInvalidFileIsNotCreated) {
    // The first case cuts the text off within the list of parts. In the last one, the hub gets a
    // different key in place of its name.
    const Case cases[] = {
        {"a truncated file", std::string(burst).substr(0, 200), atlas},
        {"an atlas without a picture", burst, "{}"},
        {"an empty atlas", burst, ""},
        {"a part without a name", burstWith(R"("z": 1)", R"("name": "hub")"), atlas},
    };
    for (const Case& c : cases) EXPECT_FALSE(load(c)) << c.what;
}

TEST_F(InvalidFileTest, ASkeletonWithAnUnknownPartOrPictureCanBeShown) {
    // In the first case, the glow names the star as its parent, which is listed after it. The
    // other two refer to names that do not exist in the atlas or among the parts.
    const Case cases[] = {
        {"a parent that comes later", burstWith(R"("in": "star")", R"("in": "hub")"), atlas},
        {"an unknown picture", burstWith(R"("picture": "absent")", R"("picture": "glow")"), atlas},
        {"a track for an unknown part", burstWith(R"("nobody": {)", R"("hub": {)"), atlas},
    };
    record();  // so that the frames are drawn
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        Spine* spine = load(c);
        ASSERT_TRUE(spine);
        // Loading has already reported the fault. Playing two frames shows that the skeleton can
        // also be moved and drawn in this state.
        spine->playForever("burst");
        step(2);
    }
}

TEST_F(SpineTest, ASkeletonCannotBeCreatedWithoutItsFile) {
    // The valid files come first and must cause no report, so the failure below can only be due to
    // the absent file.
    EXPECT_TRUE(add());
    EXPECT_TRUE(faults().empty());
    EXPECT_FALSE(Spine::create(folder + "absent.json", folder + "a.atlas"));
}

}  // namespace
