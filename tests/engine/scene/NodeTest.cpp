// The tree of nodes: the order of children, removal, coordinates and search by name.
#include "SceneFixture.h"

namespace engine {
namespace {

class NodeTest : public SceneTest {
protected:
    // Joins the names of the children from back to front. Single letters as names make the result
    // easy to read.
    static std::string order(Node* parent) {
        std::string names;
        for (Node* child : parent->getChildren()) names += child->getName();
        return names;
    }
};

TEST_F(NodeTest, ChildrenAreInDrawingOrder) {
    add(scene, 1)->setName("a");
    add(scene, 0)->setName("b");
    add(scene, 1)->setName("c");
    add(scene, -1)->setName("d");
    add(scene, 0)->setName("e");
    // Lower values come first, and equals stay in the order in which they were added: d (-1), b
    // and e (0), a and c (1). The order is correct at once, without a frame in between.
    EXPECT_EQ(order(scene), "dbeac");
    scene->getChildByName("b")->setLocalZOrder(5);
    EXPECT_EQ(order(scene), "deacb");
    scene->getChildByName("d")->setLocalZOrder(1);
    EXPECT_EQ(order(scene), "eacdb") << "the node that was changed last is in front of its equals";
    scene->getChildByName("e")->removeFromParent();
    EXPECT_EQ(order(scene), "acdb");
    EXPECT_EQ(scene->getChildByName("e"), nullptr);
}

// Such a call would make a cycle in the tree. It has no effect at all: `outer` is not even taken
// from its parent, the scene.
TEST_F(NodeTest, ANodeCannotBeAddedToItselfOrItsDescendants) {
    Node* outer = add();
    Node* inner = add(add(outer));
    inner->addChild(inner);
    inner->addChild(outer);
    EXPECT_TRUE(inner->getChildren().empty());
    EXPECT_EQ(outer->getParent(), scene);
}

TEST_F(NodeTest, ChildrenOfADeletedNodeHaveNoParent) {
    RefPtr<Node> child = Node::create();
    // This node is not autoreleased, so `release` deletes it immediately, while `child` lives on
    // through its `RefPtr`.
    auto* parent = new Node;
    parent->addChild(child);
    parent->release();
    EXPECT_EQ(child->getParent(), nullptr);
    child->removeFromParent();  // must not use the deleted parent
}

// While a node is being removed, its `onExit` may remove other nodes and the parent. It may also add the node
// again, but not a sibling that is about to be removed.
class LeavingTest : public NodeTest {
protected:
    struct Leaving : Node {
        void onExit() override {
            Node::onExit();
            // The function is taken out before it is called, so it runs once, although a node that
            // adds itself again also leaves the scene again later. The local copy also keeps the
            // function alive if the call changes or deletes the node.
            if (const auto act = std::exchange(atExit, nullptr)) act(this);
        }
        std::function<void(Node*)> atExit;
    };
    // Adds a node that runs this function when it leaves the scene for the first time.
    Node* addLeaving(std::function<void(Node*)> act) {
        auto* node = make<Leaving>();
        node->atExit = std::move(act);
        home->addChild(node);
        return node;
    }
    using Children = std::vector<Node*>;
    Node *home = add(), *other = add();
};

TEST_F(LeavingTest, ANodeMayAddItselfAgain) {
    Node* node = addLeaving([this](Node* leaving) { home->addChild(leaving); });
    // The node is back in `home` before its removal is complete. The rest of the removal must
    // neither take it out again nor clear its new parent.
    home->removeAllChildren();
    EXPECT_EQ(home->getChildren().plain(), Children{node});
    EXPECT_EQ(node->getParent(), home);
    EXPECT_TRUE(node->isRunning());
}

TEST_F(LeavingTest, ANodeMayMoveToAnotherParent) {
    Node* node = addLeaving([this](Node* leaving) { other->addChild(leaving); });
    home->removeChild(node);
    EXPECT_TRUE(home->getChildren().empty());
    EXPECT_EQ(other->getChildren().plain(), Children{node});
}

// The new parent is not running, so the node does not enter a scene again. It still counts as
// moved rather than removed, and its action is kept.
TEST_F(LeavingTest, ANodeThatMovesOutOfTheSceneKeepsItsActions) {
    const RefPtr<Node> parentOutside = Node::create();
    Node* node = addLeaving([=](Node* leaving) { parentOutside->addChild(leaving); });
    node->runAction(wait(1));
    home->removeChild(node);
    EXPECT_EQ(node->getParent(), parentOutside);
    EXPECT_TRUE(node->isBusy());
}

TEST_F(LeavingTest, SortingTheChildrenDoesNotDisturbTheirRemoval) {
    // The new value moves the node behind its sibling in the list while the children are being
    // removed. A loop that relied on fixed positions could miss one of them.
    addLeaving([](Node* leaving) { leaving->setLocalZOrder(3); });
    add(home);
    home->removeAllChildren();
    EXPECT_TRUE(home->getChildren().empty());
}

TEST_F(LeavingTest, ANodeCannotPreventTheRemovalOfItsSibling) {
    RefPtr<Node> sibling;
    // Captured by reference, because `sibling` is only set after this node has been added. It has
    // its value by the time the function runs.
    addLeaving([&](Node*) { home->addChild(sibling); });
    sibling = add(home);
    home->removeAllChildren();
    EXPECT_TRUE(home->getChildren().empty());
    EXPECT_FALSE(sibling->getParent());
}

// The parent is deleted while its own `removeAllChildren` is still at work, which must then not
// use it any more.
TEST_F(LeavingTest, AChildMayRemoveItsParent) {
    // A weak pointer, because a `RefPtr` would keep the parent alive and the test could not see
    // its deletion.
    const WeakPtr<Node> parent = home;
    addLeaving([this](Node*) { home->removeFromParent(); });
    frames(1);  // afterwards, only the scene refers to the parent
    home->removeAllChildren();
    EXPECT_EQ(parent.get(), nullptr);
}

// Coordinates

TEST_F(NodeTest, TheBoundingBoxIsInTheParentsCoordinates) {
    struct Case {
        const char* what;
        std::function<void(Node*)> change;
        Rect box;  // x, y, width, height
    };
    // Without a change, the lower left corner is at the position, (100, 50). An anchor in the
    // middle moves the box by half its size, to (100 - 20, 50 - 10). Turned clockwise, the 40
    // points of width point down from y = 50 to 10. A hidden node keeps its box.
    Case cases[] = {
        {"plain", [](Node*) {}, {100, 50, 40, 20}},
        {"anchor", [](Node* n) { n->setAnchorPoint({0.5f, 0.5f}); }, {80, 40, 40, 20}},
        {"scale", [](Node* n) { n->setScale(2, 0.5f); }, {100, 50, 80, 10}},
        {"mirrored", [](Node* n) { n->setScaleX(-1); }, {60, 50, 40, 20}},
        {"turned by 90 degrees", [](Node* n) { n->setRotation(90); }, {100, 10, 20, 40}},
        {"anchor ignored",
         [](Node* n) {
             n->setAnchorPoint({0.5f, 0.5f});
             n->ignoreAnchor(true);
         },
         {100, 50, 40, 20}},
        {"anchor ignored, scaled about the centre",
         [](Node* n) {
             n->setAnchorPoint({0.5f, 0.5f});
             n->ignoreAnchor(true);
             // The centre stays at (120, 60), so the box of 80 x 40 starts at (120 - 40, 60 - 20).
             n->setScale(2);
         },
         {80, 40, 80, 40}},
        {"hidden", [](Node* n) { n->setVisible(false); }, {100, 50, 40, 20}},
    };
    for (const Case& c : cases) {
        Node* node = add();
        node->setPosition(100, 50);
        node->setContentSize({40, 20});
        c.change(node);
        Rect box = node->getBoundingBox();
        EXPECT_NEAR(box.getMinX(), c.box.getMinX(), 0.001) << c.what;
        EXPECT_NEAR(box.getMinY(), c.box.getMinY(), 0.001) << c.what;
        EXPECT_NEAR(box.getMaxX(), c.box.getMaxX(), 0.001) << c.what;
        EXPECT_NEAR(box.getMaxY(), c.box.getMaxY(), 0.001) << c.what;
    }
}

TEST_F(NodeTest, PointsAreConvertedThroughAllAncestors) {
    Node* outer = add();
    outer->setPosition(100, 100);
    outer->setScale(2);
    Node* inner = add(outer);
    inner->setPosition(10, 0);
    inner->setRotation(90);
    // The inner node comes first: turning makes (5, 0) into (0, -5), and its position gives (10,
    // -5). The outer node doubles this to (20, -10) and adds (100, 100).
    Vec2 world = inner->convertToWorldSpace({5, 0});
    EXPECT_NEAR(world.x, 120, 0.001);  // 100 + 2 * 10
    EXPECT_NEAR(world.y, 90, 0.001);   // 100 - 2 * 5, because positive angles turn clockwise
    Vec2 own = inner->convertToNodeSpace(world);
    EXPECT_NEAR(own.x, 5, 0.001);
    EXPECT_NEAR(own.y, 0, 0.001);
}

// Search by name. `find` reports a missing widget, `findIfAny` does not.

TEST_F(NodeTest, WidgetsAreFoundByNameAndType) {
    Node* box = add();
    Node* deep = add(box);
    deep->setName("title");
    Layer* layer = Layer::create();
    layer->setName("title");
    // The layer is nearer to the root than `deep`, but comes after `box`. A search level by level
    // would find the layer first in both cases below.
    scene->addChild(layer);
    EXPECT_EQ(find<Layer>(scene, "title"), layer);
    EXPECT_EQ(find<Node>(scene, "title"), deep) << "the first one in drawing order";
    EXPECT_TRUE(Faults::list().empty());
}

TEST_F(NodeTest, AMissingWidgetIsOnlyReportedIfItIsRequired) {
    EXPECT_EQ(findIfAny<Layer>(scene, "button"), nullptr);
    EXPECT_TRUE(Faults::list().empty());
    EXPECT_EQ(find<Layer>(scene, "button"), nullptr);
    EXPECT_EQ(Faults::list().size(), 1u);
    // The list is shared by all tests, and others expect it to be empty.
    Faults::clear();
}

}  // namespace
}  // namespace engine
