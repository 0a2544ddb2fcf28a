#include "engine/UiFixture.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LoadingBar.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timeline.h"

using namespace engine;

namespace {

struct LayoutsTest : UiTest {
    Node* show(const std::string& name) {
        Node* root = Layouts::load(name);
        scene->addChild(root);
        return root;
    }
};

constexpr const char* everything = R"({
  "size": [420, 200],
  "nodes": [
    {"type": "panel", "name": "panel", "size": [420, 200], "fill": [0, 0, 0, 150], "clip": true, "nodes": [
      {"type": "image", "name": "image", "at": [210, 100], "size": [42, 20], "picture": "box.png", "slice": [2, 2, 2, 2]},
      {"type": "text", "name": "text", "at": [210, 140], "size": [380, 60], "text": "Start?", "px": 28,
       "outline": [0, 0, 0, 2], "color": [255, 0, 0], "align": "left"},
      {"type": "button", "name": "button", "tag": 7, "at": [310, 45], "picture": "box.png", "text": "Yes", "z": 3}
    ]},
    {"type": "sprite", "name": "sprite", "picture": "box.png", "flip": true, "scale": [2, 3], "turn": 30},
    {"type": "loading bar", "name": "bar", "picture": "box.png", "percent": 40, "from": "right"},
    {"type": "check box", "name": "check", "picture": "box.png", "mark": "box.png", "selected": true},
    {"type": "text field", "name": "field", "size": [100, 30], "hint": "name", "limit": 3},
    {"type": "scroll view", "name": "scroll", "size": [100, 50], "inner": [100, 150], "direction": "vertical",
     "nodes": [{"name": "deep", "at": [0, 140]}]},
    {"type": "layout", "name": "nested", "at": [74, 14], "file": "part.csb", "visible": false, "opacity": 100}
  ]
})";

TEST_F(LayoutsTest, CreatesEveryTypeOfNode) {
    writePicture("box.png", 30, 20);
    write("all.csb", everything);
    write("part.csb", R"({"size": [50, 60], "nodes": [{"name": "inner", "opacity": 5}]})");
    Node* root = show("all.csb");

    EXPECT_EQ(root->getContentSize(), Size(420, 200));
    EXPECT_EQ(root->getAnchorPoint(), Vec2());
    auto* panel = dynamic_cast<Layout*>(root->getChildByName("panel"));
    ASSERT_TRUE(panel && panel->isClippingEnabled());
    EXPECT_EQ(panel->getAnchorPoint(), Vec2());
    EXPECT_EQ(find<ImageView>(root, "image")->getContentSize(), Size(42, 20));
    auto* text = find<Text>(root, "text");
    EXPECT_EQ(text->getContentSize(), Size(380, 60));
    EXPECT_EQ(text->getString(), "Start?");
    EXPECT_EQ(text->getColor(), Color3B(255, 0, 0));
    auto* button = dynamic_cast<Button*>(panel->getChildByTag(7));
    ASSERT_TRUE(button && button->isTouchEnabled());
    EXPECT_EQ(button->getTitleText(), "Yes");
    EXPECT_EQ(button->getLocalZOrder(), 3);
    auto* sprite = find<Sprite>(root, "sprite");
    EXPECT_TRUE(sprite->isFlippedX());
    EXPECT_EQ(Vec2(sprite->getScaleX(), sprite->getScaleY()), Vec2(2, 3));
    EXPECT_EQ(sprite->getRotation(), 30);
    EXPECT_EQ(find<LoadingBar>(root, "bar")->getPercent(), 40);
    EXPECT_TRUE(find<CheckBox>(root, "check")->isSelected());
    auto* field = find<EditBox>(root, "field");
    field->setText("12345");
    EXPECT_EQ(field->getText(), "123");
    auto* scroll = find<ScrollView>(root, "scroll");
    EXPECT_EQ(find(scroll, "deep")->convertToWorldSpace({}), Vec2(0, 40))
        << "the view shows the top of its content";
    Node* nested = root->getChildByName("nested");
    EXPECT_EQ(nested->getContentSize(), Size(50, 60));
    EXPECT_FALSE(nested->isVisible());
    EXPECT_EQ(find(nested, "inner")->getOpacity(), 5);
    EXPECT_TRUE(nested->tintsChildren());
    EXPECT_EQ(faults(), std::vector<std::string>());
    EXPECT_NE(Layouts::load("all.csb"), root);
}

TEST_F(LayoutsTest, ErrorsAreReportedAndDoNotAffectOtherNodes) {
    struct Case {
        const char* text;
        size_t nodes;  // direct children of the root
        const char* fault;
    };
    const Case cases[] = {
        {"", 0, "layout x.csb"},
        {"{\"nodes\": [{\"name\": \"a\"}", 0, "layout x.csb"},
        {"[1, 2]", 0, "layout x.csb"},
        {R"({"nodes": [{"type": "buton"}]})", 1, "wrong member x.csb: type"},
        {R"({"nodes": [{"visibel": true}, 5]})", 1, "unknown member x.csb: visibel"},
        {R"({"nodes": [{"at": "left"}]})", 1, "wrong member x.csb: at"},
        {R"({"nodes": [{"type": "image", "picture": "absent.png", "size": [5, 6]}]})", 1,
         "picture absent.png"},
        {R"({"nodes": [{"type": "layout", "file": "absent.csb"}]})", 1, "layout absent.csb"},
        {R"({"nodes": [{"type": "layout", "file": "x.csb"}]})", 1, "layout that contains itself x.csb"},
        {R"({"nodes": [{"type": "layout"}]})", 0, "missing member x.csb: file"},
        {R"({"tracks": {"nobody": {"turn": [[0, 5]]}}})", 0, "track without a node x.csb: nobody"},
        {R"({"nodes": [{"name": "a"}], "tracks": {"a": {"turn": [[5, 5], [1, 2], [9]]}}})", 1,
         "wrong member x.csb: turn"},
    };
    for (const Case& c : cases) {
        Faults::clear();
        Layouts::forget();
        write("x.csb", c.text);
        Node* root = Layouts::load(folder + "x.csb");
        ASSERT_TRUE(root);
        root = Layouts::load("x.csb");
        EXPECT_EQ(root->getChildren().size(), c.nodes) << c.text;
        auto reported = faults();
        for (std::string& fault : reported) {
            if (size_t at = fault.find(folder); at != std::string::npos) fault.erase(at, folder.size());
        }
        EXPECT_TRUE(std::ranges::count(reported, c.fault)) << c.text << "\n"
                                                           << testing::PrintToString(reported);
        auto* timeline = Layouts::timeline("x.csb");
        root->runAction(timeline);
        timeline->play(0, true);
    }
    EXPECT_EQ(Layouts::load("nowhere.csb")->getContentSize(), Size());

    write("x.csb", "{}");
    find(Layouts::load("x.csb"), "a widget that code looks for");
    EXPECT_EQ(Faults::list().back().where, "x.csb");
}

TEST_F(LayoutsTest, TheNumberOfNestedNodesIsLimited) {
    // Each file contains the next one ten times. Without a limit, there would be 10^20 nodes.
    for (int i = 0; i < 20; ++i) {
        std::string nodes;
        for (int n = 0; n < 10; ++n) {
            nodes += std::string(n ? "," : "") + R"({"type": "layout", "file": "f)" + std::to_string(i + 1) +
                     ".csb\"}";
        }
        write("f" + std::to_string(i) + ".csb", "{\"nodes\": [" + nodes + "]}");
    }
    int before = Ref::living();
    ASSERT_TRUE(Layouts::load("f0.csb"));
    EXPECT_LT(Ref::living() - before, 21000);
    step();
    EXPECT_EQ(Ref::living(), before);
    EXPECT_FALSE(faults().empty());
}

TEST_F(LayoutsTest, TimelinesAnimateTheNodesOfTheirTracks) {
    write("t.csb", R"({"nodes": [{"name": "box", "nodes": [{"name": "lamp"}]}, {"name": "other"},
                                 {"type": "layout", "name": "part", "file": "p.csb"}],
        "length": 90, "ranges": {"idle": [30, 60]},
        "tracks": {"box": {"at": [[0, [0, 0]], [60, [60, 0]]], "visible": [[0, true], [30, false], [31, true]]},
                   "lamp": {"turn": [[0, 0], [60, 360]]}}})");
    write("p.csb", R"({"nodes": [{"name": "lamp", "turn": 5}]})");
    Node* root = show("t.csb");
    Node *box = find(root, "box"), *lamp = find(box, "lamp"), *inPart = find(find(root, "part"), "lamp");
    RefPtr<Timeline> timeline = Layouts::timeline("t.csb");
    timeline->play(15, 45, false);
    root->runAction(timeline);
    EXPECT_EQ(box->getPositionX(), 15) << "the first frame is shown at once";
    step(5);
    EXPECT_FLOAT_EQ(box->getPositionX(), 20);
    EXPECT_FLOAT_EQ(lamp->getRotation(), 120);
    EXPECT_EQ(inPart->getRotation(), 5) << "nodes of nested layouts are not animated";
    step(10);
    EXPECT_FALSE(box->isVisible());
    step(60);
    EXPECT_EQ(box->getPositionX(), 45);
    box->setPosition({7, 7});
    step(10);
    EXPECT_EQ(box->getPositionX(), 7) << "the timeline does not change nodes after its last frame";

    timeline->play("idle", true);
    EXPECT_EQ(box->getPositionX(), 30);
    step(40);
    EXPECT_FLOAT_EQ(box->getPositionX(), 40) << "the loop has started again";
    timeline->stay(12);
    step(3);
    EXPECT_EQ(box->getPositionX(), 12);
    root->stopAllActions();
    timeline->play(0, 50, true);
    step(3);
    EXPECT_EQ(box->getPositionX(), 12);
}

TEST_F(LayoutsTest, TheTimelineOnTheCloserAncestorWins) {
    write("t.csb", R"({"nodes": [{"name": "hub", "nodes": [{"name": "chest"}, {"name": "door"}]}],
        "tracks": {"chest": {"turn": [[0, 0], [100, 100], [200, 200]]}, "door": {"turn": [[0, 0], [200, 200]]}}})");
    Node* root = show("t.csb");
    Node *chest = find(root, "chest"), *door = find(root, "door");
    auto *far = Layouts::timeline("t.csb"), *near = Layouts::timeline("t.csb");
    near->play(100, 200, false);
    chest->runAction(near);
    root->runAction(far);
    far->play(0, 50, true);
    step(10);
    EXPECT_FLOAT_EQ(chest->getRotation(), 110);
    EXPECT_FLOAT_EQ(door->getRotation(), 10);
    step(110);
    EXPECT_LT(chest->getRotation(), 50) << "the timeline of the chest has ended";
}

}  // namespace
