#include "SceneFixture.h"
#include "engine/draw/ClippingNode.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Physics.h"

namespace engine {
namespace {

class FrameTest : public SceneTest {};

// A node that records all events that it receives. `prefix` tells several nodes apart.
class Witness : public Node {
public:
    explicit Witness(EventNames& events, std::string prefix = "") : events(events) {
        setName(std::move(prefix));
    }
    static Witness* create(EventNames& events, const std::string& prefix = "") {
        return autoreleased(new Witness(events, prefix));
    }
    ~Witness() override { record("gone"); }
    void onEnter() override {
        Node::onEnter();
        record("enter");
    }
    void onEnterTransitionDidFinish() override {
        Node::onEnterTransitionDidFinish();
        record("finish");
    }
    void onExit() override {
        Node::onExit();
        record("exit");
    }
    void cleanup() override {
        Node::cleanup();
        record("cleanup");
    }
    void update(float) override { record("update"); }
    void animate(float) override { record("animate"); }
    void timer(float) { record("timer"); }
    void draw(Renderer&, const DrawState&) override { record("draw"); }
    void startAnimating() { setAnimated(true); }

private:
    void record(const std::string& word) { events.push_back(getName() + word); }
    EventNames& events;
};

TEST_F(FrameTest, TheDirectorRunsThePartsOfAFrameInOrder) {
    auto* witness = Witness::create(events);
    scene->addChild(witness);
    auto* keys = KeyListener::create();
    keys->onKeyReleased = [this](int, Event*) { events.emplace_back("input"); };
    witness->addListener(keys);
    witness->schedule(&Witness::timer, 1.0f / 60);
    witness->scheduleUpdate();
    witness->startAnimating();
    witness->runAction(record("action"));
    Director::getInstance()->setRenderer(makeBlankRenderer());
    Director::getInstance()->runOnMainThread([this] {
        events.emplace_back("queue");
        Director::getInstance()->runOnMainThread([this] { events.emplace_back("later"); });
    });
    Input::key(KeyListener::backKey);
    events.clear();

    frames(1);
    EXPECT_EQ(events, EventNames({"input", "queue", "action", "animate", "update", "timer", "draw"}));
    frames(1);
    EXPECT_EQ(events[7], "later");
    Director::getInstance()->setRenderer(nullptr);
    events.clear();
    witness->removeFromParent();
}

TEST_F(FrameTest, TheOldSceneEndsBeforeTheNewOneStarts) {
    auto* director = Director::getInstance();
    auto sceneWith = [this](const std::string& name) {
        Scene* made = Scene::create();
        made->addChild(Witness::create(events, name));
        return made;
    };
    run(sceneWith("a "));
    EXPECT_EQ(events, EventNames({"a enter", "a finish"}));
    events.clear();

    WeakPtr<Scene> never(sceneWith("b "));
    director->replaceScene(never);
    director->replaceScene(sceneWith("c "));
    EXPECT_EQ(director->getRunningScene()->getChildren()[0]->getName(), "a ");
    frames(1);
    EXPECT_EQ(events, EventNames({"a exit", "a cleanup", "a gone", "c enter", "c finish", "b gone"}));
    EXPECT_FALSE(never);

    // A scene that is covered by another one is not cleaned up.
    events.clear();
    director->runScene(sceneWith("d "));
    frames(1);
    EXPECT_EQ(events, EventNames({"c exit", "d enter", "d finish"}));
    director->reset();
    events.clear();
}

TEST_F(FrameTest, AStencilReceivesEachSceneEventOnce) {
    // Sets its stencil while it enters the scene.
    struct Late : ClippingNode {
        RefPtr<Node> later;
        void onEnter() override {
            ClippingNode::onEnter();
            setStencil(later);
        }
    };
    auto* node = make<Late>();
    node->later = Witness::create(events);
    Scene* next = Scene::create();
    next->addChild(node);
    run(next);
    EXPECT_EQ(events, EventNames({"enter", "finish"}));
    Director::getInstance()->reset();
    events.clear();
}

TEST_F(FrameTest, ASceneSetBeforeTheFirstFrameIsKept) {
    auto* director = Director::getInstance();
    director->reset();
    Scene* root = Scene::create();
    root->addChild(Witness::create(events, "root "));
    director->runScene(root);
    director->replaceScene(Scene::create());
    frames(1);
    run(Scene::create());
    EXPECT_EQ(events, EventNames());
    director->reset();
    EXPECT_EQ(events, EventNames({"root gone"}));
}

TEST_F(FrameTest, NodesContinueTheirActionsAfterTheyWereMoved) {
    RefPtr<Witness> witness = Witness::create(events);
    scene->addChild(witness);
    EXPECT_EQ(events, EventNames({"enter", "finish"}));
    witness->runAction(sequence(wait(0.1f), record("done")));
    frames(3);

    Node* other = add();
    events.clear();
    other->addChild(witness);  // the actions wait until the next frame
    EXPECT_EQ(events, EventNames({"exit", "enter", "finish"}));
    events.clear();
    frames(2);
    witness->removeFromParent(false);
    frames(20);
    other->addChild(witness);
    events.clear();
    frames(1);
    EXPECT_EQ(events, EventNames({"done"}));

    witness->runAction(record("never"));
    witness->removeFromParent();
    other->addChild(witness);
    events.clear();
    frames(2);
    EXPECT_EQ(events, EventNames());
    witness->onExit();
    witness->removeFromParent();  // calls `onExit` again, which must have no effect
    EXPECT_FALSE(witness->isRunning());
    events.clear();
}

TEST_F(FrameTest, AStoppedGameContinuesWithoutAJump) {
    auto* director = Director::getInstance();
    Node* node = add();
    node->runAction(moveBy(1, {60, 0}));
    director->runOnMainThread([this] { events.emplace_back("call"); });
    director->stopAnimation();
    frames(5);
    EXPECT_EQ(events, EventNames());
    director->startAnimation();
    frames(1, 4);
    EXPECT_EQ(events, EventNames({"call"}));
    EXPECT_FLOAT_EQ(node->getPositionX(), 0);
    frames(1);
    EXPECT_NEAR(node->getPositionX(), 1, 0.001);
}

TEST_F(FrameTest, BodiesOnlyMoveInASceneWithPhysics) {
    auto drop = [](Scene* where) {
        run(where);
        Node* floor = Node::create();
        floor->setPhysicsBody(PhysicsBody::createEdgeBox({400, 200}, {0, 0, 0}));
        floor->setPosition(200, 100);
        floor->setVisible(false);
        where->addChild(floor);
        Node* ball = Node::create();
        PhysicsBody* body = PhysicsBody::createCircle(10, {0.1f, 0, 0.5f});
        body->setMass(50);
        body->setVelocity({60, 0});
        ball->setPhysicsBody(body);
        ball->setPosition(100, 150);
        where->addChild(ball);
        return ball;
    };
    Node* still = drop(Scene::create());
    frames(30);
    EXPECT_EQ(still->getPosition(), Vec2(100, 150));

    Node* ball = drop(Scene::createWithPhysics({0, -2000}));
    frames(6);
    EXPECT_NEAR(ball->getPositionX(), 106, 0.5);
    EXPECT_LT(ball->getPositionY(), 150);
    frames(60);
    EXPECT_NEAR(ball->getPositionY(), 11, 1);  // resting on the lower edge
    ball->setPosition(300, 100);
    frames(1);
    EXPECT_NEAR(ball->getPositionX(), 300, 2);  // physics continues from the position that was set
    ball->setPhysicsBody(nullptr);
    Vec2 place = ball->getPosition();
    frames(10);
    EXPECT_EQ(ball->getPosition(), place);
}

}  // namespace
}  // namespace engine
