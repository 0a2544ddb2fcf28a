#include <cmath>

#include "engine/UiFixture.h"
#include "engine/io/JsonFile.h"
#include "engine/skeleton/Tracks.h"

using namespace engine;

namespace {

TEST(TracksTest, ValuesFollowTheEaseOfTheirKeyframes) {
    auto file = JsonFile::parse(R"({"a": {
        "turn": [[10, 0], [20, 100], [30, 0, "in"], [40, 100, "out"], [50, 0, "both"], [60, 9, "hold"], [60, 5]],
        "at": [[0, [0, 0]], [10, [10, -20]]], "visible": [[0, false], [10, true]],
        "picture": [[0, "one"], [10, "two"]], "color": [[0, [0, 0, 0]], [10, [100, 200, 50]]]}})",
                                "tracks", "test");
    Tracks tracks = Tracks::read(file->top().part("a"));
    const std::pair<float, float> turns[] = {{0, 0},   {10, 0},    {15, 50}, {20, 100},
                                             {25, 75}, {35, 75},   {45, 50}, {42.5f, 84.375f},
                                             {50, 0},  {59.9f, 0}, {60, 5},  {99, 5}};
    for (auto [frame, turn] : turns) EXPECT_FLOAT_EQ(tracks.degrees.at(frame), turn) << frame;
    EXPECT_EQ(tracks.position.at(5), Vec2(5, -10));
    EXPECT_FALSE(tracks.visible.at(9.9f));
    EXPECT_TRUE(tracks.visible.at(10));
    EXPECT_EQ(tracks.picture.at(9.9f), "one");
    EXPECT_EQ(tracks.color.at(5), Color4B(50, 100, 25, 255));
    EXPECT_EQ(tracks.lastFrame(), 60);
}

constexpr const char* atlas =
    R"({"picture": "atlas.png", "frames": {"glow": [0, 0, 20, 10], "star": [20, 0, 8, 8]}})";
constexpr const char* burst = R"({
  "parts": [
    {"name": "hub", "at": [100, 0]},
    {"name": "glow", "in": "hub", "picture": "glow", "at": [0, 50], "opacity": 128, "blend": "add"},
    {"name": "star", "picture": "star", "anchor": [0, 0], "visible": false}
  ],
  "animations": {
    "burst": {"length": 30, "tracks": {
      "hub": {"turn": [[0, 0], [30, 90]], "opacity": [[0, 255], [30, 0]]}, "star": {"visible": [[0, false], [20, true]]}}},
    "rest": {"length": 10}
  }
})";

struct SpineTest : UiTest {
    SpineTest() {
        writePicture("atlas.png", 64, 64);
        write("a.atlas", atlas);
        write("a.json", burst);
    }
    Spine* add(float scale = 1) {
        Spine* spine = Spine::create(folder + "a.json", folder + "a.atlas", scale);
        if (spine) {
            scene->addChild(spine);
            spine->setEndListener([this](int track) { ends.push_back(track); });
            spine->setCompleteListener([this](int) { ++passes; });
        }
        return spine;
    }
    std::vector<int> ends;
    int passes = 0;
};

TEST_F(SpineTest, PartsMoveWithTheirParents) {
    Recorder& recorder = record();
    Spine* spine = add(2);
    ASSERT_TRUE(spine);
    spine->setPosition({10, 20});
    step(3);
    EXPECT_TRUE(recorder.corners.empty()) << "nothing is drawn before the first animation";
    spine->setAnimation(0, "burst", false);
    step(1);
    auto middle = [&](size_t quad) {
        return (recorder.corners[quad * 4].position + recorder.corners[quad * 4 + 3].position) / 2;
    };
    step(14);
    ASSERT_EQ(recorder.corners.size(), 4u) << "only the glow is visible";
    float half = std::sqrt(0.5f);  // turned clockwise by 45 degrees
    EXPECT_NEAR(middle(0).x, 10 + 2 * (100 + 50 * half), 0.01);
    EXPECT_NEAR(middle(0).y, 20 + 2 * 50 * half, 0.01);
    EXPECT_EQ(recorder.corners[0].color.a, 64);
    EXPECT_EQ(recorder.materials.back().blend, BlendFunc::additive());
    step(10);
    ASSERT_EQ(recorder.corners.size(), 8u);
    EXPECT_EQ(middle(1), Vec2(18, 28));
    EXPECT_FLOAT_EQ(recorder.corners[4].textureCoordinate.x, 20.0f / 64);
    step(40);
    EXPECT_EQ(recorder.corners.size(), 4u) << "the last pose stays: the hub has faded, the star has not";
    spine->setAnimation(0, "rest", false);
    step();
    EXPECT_EQ(recorder.corners[0].color.a, 128) << "parts without tracks are in their resting positions";
}

TEST_F(SpineTest, ListenersAreCalledAtTheEnd) {
    Spine* spine = add();
    spine->setAnimation(3, "burst", false);
    step(29);
    EXPECT_TRUE(ends.empty());
    step(1);
    EXPECT_EQ(ends, (std::vector{3}));
    step(50);
    EXPECT_EQ(ends.size(), 1u);
    EXPECT_EQ(passes, 1);

    spine->setVisible(false);
    spine->setTimeScale(2);
    spine->setAnimation(1, "burst", true);
    step(45);
    EXPECT_EQ(passes, 4) << "a hidden animation continues: three more rounds";
    EXPECT_EQ(ends.size(), 1u) << "the end listener is not called for loops";

    spine->setAnimation(2, "nonsense", false);
    EXPECT_EQ(ends.size(), 1u);
    step();
    EXPECT_EQ(ends, (std::vector{3, 2}))
        << "a missing animation ends at once, so that the game does not wait for it";
    EXPECT_EQ(faults(), (std::vector<std::string>{"animation nonsense"}));
}

TEST_F(SpineTest, ListenersMayStartAnAnimationOrRemoveTheNode) {
    Spine* spine = add();
    int started = 0;
    spine->setCompleteListener(nullptr);
    spine->setEndListener([&, spine](int) {
        if (++started < 3) {
            spine->setAnimation(0, "rest", false);
        } else {
            spine->removeFromParent();
        }
    });
    spine->setAnimation(0, "rest", false);
    step(29);
    EXPECT_EQ(started, 2);
    step(1);
    EXPECT_EQ(started, 3) << "each animation takes ten frames";
    EXPECT_TRUE(scene->getChildren().empty());
}

TEST_F(SpineTest, CorruptFilesAreReported) {
    const std::string good = burst;
    auto replaced = [&](const std::string& from, const std::string& to) {
        std::string text = good;
        return text.replace(text.find(from), from.size(), to);
    };
    struct Case {
        std::string json, atlas;
        bool exists;
    };
    const Case cases[] = {
        {good, atlas, true},
        {good.substr(0, 200), atlas, false},
        {good, "{}", false},
        {good, "", false},
        {replaced("\"name\": \"hub\"", "\"z\": 1"), atlas, false},
        {replaced("\"in\": \"hub\"", "\"in\": \"star\""), atlas, true},
        {replaced("\"picture\": \"glow\"", "\"picture\": \"absent\""), atlas, true},
        {replaced("\"hub\": {", "\"nobody\": {"), atlas, true},
    };
    record();
    for (const Case& c : cases) {
        Spine::forget();
        Faults::clear();
        write("a.json", c.json);
        write("a.atlas", c.atlas);
        Spine* spine = add();
        EXPECT_EQ(spine != nullptr, c.exists) << c.json << c.atlas;
        EXPECT_EQ(faults().empty(), &c == cases) << c.json;
        if (spine) spine->setAnimation(0, "burst", true);
        step(2);
    }
    EXPECT_FALSE(Spine::create(folder + "absent.json", folder + "a.atlas"));
}

}  // namespace
