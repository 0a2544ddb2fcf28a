#include "SceneFixture.h"

namespace engine {
namespace {

class NodeTest : public SceneTest {
protected:
    static std::string order(Node* parent) {
        std::string names;
        for (Node* child : parent->getChildren()) names += child->getName();
        return names;
    }
};

TEST_F(NodeTest, ChildrenAreInDrawingOrder) {
    for (auto [name, z] : {std::pair("a", 1), {"b", 0}, {"c", 1}, {"d", -1}, {"e", 0}}) {
        add(scene, z)->setName(name);
    }
    EXPECT_EQ(order(scene), "dbeac");
    scene->getChildByName("a")->setLocalZOrder(0);
    EXPECT_EQ(order(scene), "dbeac");
    scene->getChildByName("b")->setLocalZOrder(5);
    EXPECT_EQ(order(scene), "deacb");
    EXPECT_EQ(scene->getChildByName("x"), nullptr);
    scene->getChildByName("e")->removeFromParent();
    EXPECT_EQ(order(scene), "dacb");
}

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
    auto* parent = new Node;
    parent->addChild(child);
    parent->release();
    EXPECT_EQ(child->getParent(), nullptr);
    child->removeFromParent();  // must not use the deleted parent
}

// `onExit` is called while a node is being removed. It may add the node again, or remove other nodes and the
// parent.
TEST_F(NodeTest, NodesMayBeMovedInsideOnExit) {
    struct Leaving : Node {
        void onExit() override {
            Node::onExit();
            if (auto act = std::exchange(atExit, nullptr)) act(this);
        }
        std::function<void(Node*)> atExit;
    };
    auto leaving = [&](Node* parent, std::function<void(Node*)> act) {
        auto* node = make<Leaving>();
        node->atExit = std::move(act);
        parent->addChild(node);
        return node;
    };
    Node* home = add();
    auto* back = leaving(home, [=](Node* node) { home->addChild(node); });
    leaving(home, [](Node* node) { node->setLocalZOrder(3); });
    home->removeAllChildren();
    EXPECT_EQ(home->getChildren().plain(), std::vector<Node*>{back});
    EXPECT_TRUE(back->isRunning() && back->getParent() == home);

    Node* other = add();
    back->atExit = [=](Node* node) { other->addChild(node); };
    home->removeChild(back);
    EXPECT_TRUE(home->getChildren().empty());
    EXPECT_EQ(other->getChildren().plain(), std::vector<Node*>{back});

    // A node that is not running takes over the child with its actions.
    const RefPtr<Node> shelf = Node::create();
    back->atExit = [=](Node* node) { shelf->addChild(node); };
    back->runAction(wait(1));
    other->removeChild(back);
    EXPECT_EQ(back->getParent(), shelf);
    EXPECT_TRUE(back->isBusy());
    shelf->removeAllChildren();

    // The first child adds the second one again, but that one is removed next.
    Node* second = nullptr;
    leaving(home, [&](Node*) { home->addChild(second); });
    second = add(home);
    home->removeAllChildren();
    EXPECT_TRUE(home->getChildren().empty());
    EXPECT_FALSE(second->getParent());

    WeakPtr<Node> gone = home;
    leaving(home, [=](Node*) { home->removeFromParent(); });
    frames(1);  // releases everything that is not in the scene
    home->removeAllChildren();
    EXPECT_EQ(gone.get(), nullptr);
}

TEST_F(NodeTest, TheBoundingBoxIsInTheParentsCoordinates) {
    struct Case {
        const char* what;
        std::function<void(Node*)> change;
        Rect box;
    };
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
    Vec2 world = inner->convertToWorldSpace({5, 0});
    EXPECT_NEAR(world.x, 120, 0.001);  // 100 + 2 * 10
    EXPECT_NEAR(world.y, 90, 0.001);   // 100 - 2 * 5, because positive angles turn clockwise
    Vec2 own = inner->convertToNodeSpace(world);
    EXPECT_NEAR(own.x, 5, 0.001);
    EXPECT_NEAR(own.y, 0, 0.001);
}

TEST_F(NodeTest, FindsWidgetsByNameAndType) {
    Node* box = add();
    add(box)->setName("title");
    Layer* layer = Layer::create();
    layer->setName("title");
    scene->addChild(layer);
    EXPECT_EQ(find<Layer>(scene, "title"), layer);
    EXPECT_EQ(find<Node>(scene, "title")->getParent(), box);
    EXPECT_TRUE(Faults::list().empty());
    EXPECT_EQ(findIfAny<Layer>(scene, "button"), nullptr);
    EXPECT_TRUE(Faults::list().empty());
    EXPECT_EQ(find<Layer>(scene, "button"), nullptr);
    EXPECT_EQ(Faults::list().size(), 1u);
    Faults::clear();
}

}  // namespace
}  // namespace engine
