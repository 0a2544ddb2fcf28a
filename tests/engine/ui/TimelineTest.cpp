// A timeline moves the nodes of a layout. It runs as an action of the layout's root or of another node.
#include "engine/UiFixture.h"
#include "engine/ui/Timeline.h"

using namespace engine;

namespace {

// The box moves to the right by one point per frame, and is hidden in frame 30. Its lamp turns by six degrees
// per frame. The lamp in the nested layout has the same name, but must not turn.
struct TimelineTest : UiTest {
    TimelineTest() {
        write("part.csb", R"({"nodes": [{"name": "lamp", "turn": 5}]})");
        write("t.csb", R"({
            "nodes": [{"name": "box", "nodes": [{"name": "lamp"}]},
                      {"type": "layout", "name": "part", "file": "part.csb"}],
            "length": 90,
            "ranges": {"idle": [30, 60]},
            "tracks": {"box": {"at": [[0, [0, 0]], [60, [60, 0]]],
                               "visible": [[0, true], [30, false], [31, true]]},
                       "lamp": {"turn": [[0, 0], [60, 360]]}}})");
        root = Layouts::load("t.csb");
        scene->addChild(root);
        box = find(root, "box");
        timeline = Layouts::timeline("t.csb");
        root->runAction(timeline);
    }
    Node *root, *box;
    RefPtr<Timeline> timeline;
    static constexpr bool once = false, repeated = true;  // for `play`
};

TEST_F(TimelineTest, NodesMoveBetweenTheKeyframes) {
    timeline->play(15, 45, once);
    EXPECT_EQ(box->getPositionX(), 15) << "the first frame is shown at once";
    step(5);
    EXPECT_FLOAT_EQ(box->getPositionX(), 20);
    EXPECT_FLOAT_EQ(find(box, "lamp")->getRotation(), 120);
    step(10);
    EXPECT_FALSE(box->isVisible());
}

TEST_F(TimelineTest, NodesOfNestedLayoutsAreNotAnimated) {
    timeline->play(0, repeated);
    step(10);
    EXPECT_EQ(find(find(root, "part"), "lamp")->getRotation(), 5);
}

TEST_F(TimelineTest, AfterItsLastFrameATimelineChangesNothing) {
    timeline->play(0, 45, once);
    step(60);
    EXPECT_EQ(box->getPositionX(), 45);
    box->setPosition({7, 7});
    step(10);
    EXPECT_EQ(box->getPositionX(), 7);
}

TEST_F(TimelineTest, ARangeCanBeRepeated) {
    timeline->play("idle", repeated);
    EXPECT_EQ(box->getPositionX(), 30);
    step(30 + 10);
    EXPECT_FLOAT_EQ(box->getPositionX(), 30 + 10) << "ten frames after the range has started again";
}

TEST_F(TimelineTest, ASingleFrameCanBeShown) {
    timeline->play(0, repeated);
    timeline->stay(12);
    step(3);
    EXPECT_EQ(box->getPositionX(), 12);
}

TEST_F(TimelineTest, ATimelineWithoutANodeChangesNothing) {
    timeline->stay(12);
    root->stopAllActions();
    timeline->play(0, 50, repeated);
    step(3);
    EXPECT_EQ(box->getPositionX(), 12);
}

// The hub has a timeline that moves its chest and its door. The chest has a second one, which moves only the
// chest. Both nodes turn by one degree per frame.
struct TwoTimelinesTest : TimelineTest {
    TwoTimelinesTest() {
        write("two.csb", R"({"nodes": [{"name": "hub", "nodes": [{"name": "chest"}, {"name": "door"}]}],
            "tracks": {"chest": {"turn": [[0, 0], [200, 200]]}, "door": {"turn": [[0, 0], [200, 200]]}}})");
        hub = Layouts::load("two.csb");
        scene->addChild(hub);
        chest = find(hub, "chest");
        Timeline *ofHub = Layouts::timeline("two.csb"), *ofChest = Layouts::timeline("two.csb");
        ofChest->play(100, 200, once);
        chest->runAction(ofChest);
        hub->runAction(ofHub);
        ofHub->play(0, 50, repeated);
    }
    Node *hub, *chest;
};

TEST_F(TwoTimelinesTest, TheTimelineOfTheCloserAncestorWins) {
    step(10);
    EXPECT_FLOAT_EQ(chest->getRotation(), 110);
    EXPECT_FLOAT_EQ(find(hub, "door")->getRotation(), 10);
}

TEST_F(TwoTimelinesTest, ANodeFollowsTheOtherTimelineWhenItsOwnHasEnded) {
    step(120);
    EXPECT_LT(chest->getRotation(), 50) << "the timeline of the hub repeats the frames 0 to 50";
}

}  // namespace
