// Layouts are JSON files with the widgets of a screen. Errors in a file are reported, and the rest of the
// layout appears all the same. The timelines in these files are tested in TimelineTest.cpp.
#include <gmock/gmock.h>

#include <stdexcept>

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
    LayoutsTest() { writePicture("box.png", 30, 20); }

    Node* load(const std::string& json) const {
        // The same file name is used again with other content, so the layouts that were read
        // before have to be forgotten first. Otherwise a test with several cases could get the
        // nodes of an earlier one.
        Layouts::forget();
        write("x.csb", json);
        return Layouts::load("x.csb");
    }
};

// The types of nodes in a layout. None of these layouts may cause an error.

struct NodeTypesTest : LayoutsTest {
    // Loads a layout with a single node and returns this node.
    template <class T>
    T* loadNode(const std::string& json) {
        // The JSON describes one node without the list around it. The root is added to the scene,
        // which keeps the node alive while the test reads it, even if frames pass.
        Node* root = load(R"({"nodes": [)" + json + "]}");
        scene->addChild(root);
        T* node = dynamic_cast<T*>(root->getChildren()[0]);
        // The tests use the result without checking it, so a wrong type ends the test here with
        // the JSON in the message instead of a null pointer.
        if (!node) throw std::runtime_error("This node has the wrong type: " + json);
        return node;
    }
    // Runs after each test of this group, so a setting that is misspelt or not understood fails
    // the test even if its expectations hold.
    void TearDown() override { EXPECT_EQ(faults(), std::vector<std::string>()); }
};

TEST_F(NodeTypesTest, CommonMembersAreSetForAllNodes) {
    auto* sprite = loadNode<Sprite>(R"({"type": "sprite", "name": "gem", "tag": 7, "at": [5, 6], "z": 3,
        "picture": "box.png", "flip": true, "scale": [2, 3], "turn": 30, "visible": false, "opacity": 100})");
    EXPECT_EQ(sprite->getName(), "gem");
    EXPECT_EQ(sprite->getTag(), 7);
    EXPECT_EQ(sprite->getPosition(), Vec2(5, 6));
    EXPECT_EQ(sprite->getLocalZOrder(), 3);
    EXPECT_TRUE(sprite->isFlippedX());
    EXPECT_EQ(Vec2(sprite->getScaleX(), sprite->getScaleY()), Vec2(2, 3));
    EXPECT_EQ(sprite->getRotation(), 30);
    EXPECT_FALSE(sprite->isVisible());
    EXPECT_EQ(sprite->getOpacity(), 100);
}

TEST_F(NodeTypesTest, PanelsCanClipTheirChildren) {
    auto* panel = loadNode<Layout>(R"({"type": "panel", "size": [420, 200], "fill": [0, 0, 0, 150],
        "clip": true, "nodes": [{"name": "child"}]})");
    EXPECT_TRUE(panel->isClippingEnabled());
    EXPECT_EQ(panel->getContentSize(), Size(420, 200));
    // The position of a panel is that of its lower left corner, as the anchor point is zero.
    EXPECT_EQ(panel->getAnchorPoint(), Vec2());
    EXPECT_TRUE(panel->getChildByName("child"));
}

TEST_F(NodeTypesTest, ImagesAndTextsHaveTheGivenSize) {
    auto* image = loadNode<ImageView>(
        R"({"type": "image", "size": [42, 20], "picture": "box.png", "slice": [2, 2, 2, 2]})");
    // The size from the layout wins over that of the picture, which is 30 x 20.
    EXPECT_EQ(image->getContentSize(), Size(42, 20));
    auto* text = loadNode<Text>(R"({"type": "text", "size": [380, 60], "text": "Start?", "px": 28,
        "outline": [0, 0, 0, 2], "color": [255, 0, 0], "align": "left"})");
    EXPECT_EQ(text->getContentSize(), Size(380, 60));
    EXPECT_EQ(text->getString(), "Start?");
    EXPECT_EQ(text->getColor(), Color3B(255, 0, 0));
}

TEST_F(NodeTypesTest, WidgetsReadTheirSettings) {
    auto* button = loadNode<Button>(R"({"type": "button", "picture": "box.png", "text": "Yes"})");
    EXPECT_TRUE(button->isTouchEnabled());
    EXPECT_EQ(button->getTitleText(), "Yes");
    auto* box = loadNode<CheckBox>(
        R"({"type": "check box", "picture": "box.png", "mark": "box.png", "selected": true})");
    EXPECT_TRUE(box->isSelected());
    auto* field =
        loadNode<EditBox>(R"({"type": "text field", "size": [100, 30], "hint": "name", "limit": 3})");
    // The limit also cuts text that is set by code: of five digits, three remain.
    field->setText("12345");
    EXPECT_EQ(field->getText(), "123");
}

TEST_F(NodeTypesTest, LoadingBarsHaveTheGivenPercentage) {
    auto* bar = loadNode<LoadingBar>(
        R"({"type": "loading bar", "picture": "box.png", "percent": 40, "from": "right"})");
    EXPECT_EQ(bar->getPercent(), 40);
}

TEST_F(NodeTypesTest, AScrollViewFirstShowsTheTopOfItsContent) {
    auto* view = loadNode<ScrollView>(R"({"type": "scroll view", "size": [100, 50], "inner": [100, 150],
        "direction": "vertical", "nodes": [{"name": "child", "at": [0, 140]}]})");
    // The content is 100 points higher than the view. To show its top, it is moved down by these
    // 100 points, so the child at 140 appears at 40.
    EXPECT_EQ(find(view, "child")->convertToWorldSpace({}), Vec2(0, 140 - (150 - 50)));
}

TEST_F(NodeTypesTest, ALayoutCanContainAnotherOne) {
    write("part.csb", R"({"size": [50, 60], "nodes": [{"name": "inner", "opacity": 5}]})");
    auto* nested = loadNode<Node>(R"({"type": "layout", "file": "part.csb", "opacity": 100})");
    EXPECT_EQ(nested->getContentSize(), Size(50, 60));
    // The opacity of the nested layout is not written into its parts. The inner node keeps its own
    // 5, and the 100 takes effect through the parent when the parts are tinted.
    EXPECT_EQ(find(nested, "inner")->getOpacity(), 5);
    EXPECT_TRUE(nested->tintsChildren()) << "the parts inherit the opacity";
}

TEST_F(LayoutsTest, EachCallCreatesNewNodes) {
    Node* root = load(R"({"size": [420, 200]})");
    EXPECT_EQ(root->getContentSize(), Size(420, 200));
    EXPECT_EQ(root->getAnchorPoint(), Vec2());
    // No frame passes between the two calls, so the first root still exists and a new node cannot
    // happen to get the same address.
    EXPECT_NE(Layouts::load("x.csb"), root);
    EXPECT_EQ(Layouts::load(folder + "x.csb")->getContentSize(), Size(420, 200)) << "by its full path";
}

// Errors in layouts

TEST_F(LayoutsTest, ErrorsAreReportedAndDoNotAffectOtherNodes) {
    struct Case {
        const char* text;
        size_t nodes;  // direct children of the root, which are created in spite of the error
        const char* fault;
    };
    // Text that cannot be read as a layout gives an empty root. A wrong or unknown member costs
    // only that member, and its node is still created: "buton" and "visibel" each leave one child.
    // An entry that is not an object is skipped, as the 5 is. A nested layout that is absent or
    // contains itself leaves an empty child, but one that names no file leaves none.
    const Case cases[] = {
        {"", 0, "layout x.csb"},
        {"{\"nodes\": [{\"name\": \"a\"}", 0, "layout x.csb"},
        {"[1, 2]", 0, "layout x.csb"},
        {R"({"nodes": [{"type": "buton"}]})", 1, "wrong member x.csb: type"},
        {R"({"nodes": [{"visibel": true}]})", 1, "unknown member x.csb: visibel"},
        {R"({"nodes": [{}, 5]})", 1, "wrong member x.csb: nodes"},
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
        SCOPED_TRACE(c.text);
        // Faults add up over the cases. Several cases expect the same text, "layout x.csb", and
        // could otherwise pass because of the fault of an earlier one.
        Faults::clear();
        Node* root = load(c.text);
        // Stops here if there is no root, because the following lines use it. A root is expected
        // even for an empty file.
        ASSERT_TRUE(root);
        EXPECT_EQ(root->getChildren().size(), c.nodes);
        EXPECT_THAT(faults(), testing::Contains(c.fault));
        // The timeline of a faulty layout can still be played.
        constexpr bool isLoop = true;
        // Asks for the timeline by the file name, then attaches it to the root before playing it.
        // This must work even for a file that could not be read at all.
        Timeline* timeline = Layouts::timeline("x.csb");
        root->runAction(timeline);
        timeline->play(0, isLoop);
    }
}

TEST_F(LayoutsTest, AMissingFileGivesAnEmptyLayout) {
    EXPECT_EQ(Layouts::load("nowhere.csb")->getContentSize(), Size());
}

TEST_F(LayoutsTest, AMissingWidgetIsReportedWithItsLayout) {
    find(load("{}"), "a widget that the code looks for");
    // Without exactly one fault the test stops, as the next line reads the first element. The
    // search starts at a root that load has just made, and the fault has to name the file of this
    // root.
    ASSERT_EQ(Faults::list().size(), 1u);
    EXPECT_EQ(Faults::list()[0].where, "x.csb");
}

TEST_F(LayoutsTest, TheNumberOfNestedNodesIsLimited) {
    constexpr int mostNodes = 20000, otherObjects = 1000, files = 20;
    // Each file contains the next one ten times. Without a limit, there would be 10^20 nodes.
    for (int i = 0; i < files; ++i) {
        // The file with number i names the file i + 1. The last one names f20.csb, which is not
        // written, so the chain ends there.
        const std::string next = R"({"type": "layout", "file": "f)" + std::to_string(i + 1) + ".csb\"}";
        std::string nodes = next;
        for (int copy = 1; copy < 10; ++copy) nodes += "," + next;
        write("f" + std::to_string(i) + ".csb", R"({"nodes": [)" + nodes + "]}");
    }
    // Living objects are counted before loading, so that the fixture's own objects do not matter
    // in the two comparisons below.
    const int before = Ref::living();
    ASSERT_TRUE(Layouts::load("f0.csb"));
    // Loading is cut off instead of failing: there is still a root. The extra 1000 leaves room for
    // objects that are not nodes of the layout.
    EXPECT_LT(Ref::living() - before, mostNodes + otherObjects);
    step();  // deletes the unused nodes
    // Nothing holds the loaded nodes, so after one frame the count must be exactly the old one. A
    // higher number would mean that the cut left objects behind.
    EXPECT_EQ(Ref::living(), before);
    EXPECT_FALSE(faults().empty());
}

}  // namespace
