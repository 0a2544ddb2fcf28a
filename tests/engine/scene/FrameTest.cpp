// Tests the director's work in each frame and at a change of scene, and the events that nodes receive.
#include "SceneFixture.h"
#include "engine/draw/ClippingNode.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Physics.h"

namespace engine {
namespace {

// Records all events that it receives: the name of the node, then the event.
class Witness : public Node {
public:
    explicit Witness(EventNames& events, std::string name = "") : events(events) { setName(std::move(name)); }
    static Witness* create(EventNames& events, const std::string& name = "") {
        return autoreleased(new Witness(events, name));
    }
    ~Witness() override { note("deleted"); }
    void onEnter() override {
        Node::onEnter();
        note("enter");
    }
    void onEnterTransitionDidFinish() override {
        Node::onEnterTransitionDidFinish();
        note("finish");
    }
    void onExit() override {
        Node::onExit();
        note("exit");
    }
    void cleanup() override {
        Node::cleanup();
        note("cleanup");
    }
    void update(float) override { note("update"); }
    void animate(float) override { note("animate"); }
    void timer(float) { note("timer"); }
    void draw(Renderer&, const DrawState&) override { note("draw"); }
    void startAnimating() { setAnimated(true); }

private:
    void note(const std::string& event) { events.push_back(getName() + event); }
    EventNames& events;
};

class FrameTest : public SceneTest {
protected:
    Scene* sceneWithWitness(const std::string& name) {
        Scene* made = Scene::create();
        made->addChild(Witness::create(events, name));
        return made;
    }
    Director* director = Director::getInstance();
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
    director->setRenderer(makeBlankRenderer());
    director->runOnMainThread([this] { events.emplace_back("queue"); });
    Input::key(KeyListener::backKey);
    takeEvents();
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"input", "queue", "action", "animate", "update", "timer", "draw"}));
    director->setRenderer(nullptr);
}

TEST_F(FrameTest, AFunctionThatIsQueuedByAnotherOneRunsInTheNextFrame) {
    director->runOnMainThread([this] {
        events.emplace_back("first");
        director->runOnMainThread([this] { events.emplace_back("second"); });
    });
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"first"}));
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"second"}));
}

// Changing scenes

TEST_F(FrameTest, TheOldSceneEndsBeforeTheNewOneStarts) {
    showScene(sceneWithWitness("a "));
    EXPECT_EQ(takeEvents(), EventNames({"a enter", "a finish"}));
    director->replaceScene(sceneWithWitness("b "));
    EXPECT_EQ(takeEvents(), EventNames()) << "the scene changes in the next frame";
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"a exit", "a cleanup", "a deleted", "b enter", "b finish"}));
}

TEST_F(FrameTest, ASceneThatIsReplacedBeforeItsFirstFrameIsNeverShown) {
    director->replaceScene(sceneWithWitness("never "));
    showScene(sceneWithWitness("next "));
    EXPECT_EQ(takeEvents(), EventNames({"next enter", "next finish", "never deleted"}));
}

TEST_F(FrameTest, ASceneThatIsCoveredByAnotherOneIsNotCleanedUp) {
    showScene(sceneWithWitness("below "));
    takeEvents();
    director->runScene(sceneWithWitness("above "));
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"below exit", "above enter", "above finish"}));
}

// `runScene` puts a scene on the stack. `replaceScene` replaces the scene that is being shown, and before the
// first frame there is none, so `root` stays on the stack below the others.
TEST_F(FrameTest, ReplacingTheFirstSceneBeforeTheFirstFrameDoesNotDeleteIt) {
    director->reset();
    director->runScene(sceneWithWitness("root "));
    director->replaceScene(Scene::create());
    frames(1);
    showScene(Scene::create());
    EXPECT_EQ(takeEvents(), EventNames());
    director->reset();
    EXPECT_EQ(takeEvents(), EventNames({"root deleted"}));
}

TEST_F(FrameTest, AStencilReceivesEachSceneEventOnce) {
    // A clipping node that sets its own stencil when it enters the scene.
    struct LateStencil : ClippingNode {
        RefPtr<Node> stencil;
        void onEnter() override {
            ClippingNode::onEnter();
            setStencil(stencil);
        }
    };
    auto* node = make<LateStencil>();
    node->stencil = Witness::create(events);
    Scene* next = Scene::create();
    next->addChild(node);
    showScene(next);
    EXPECT_EQ(takeEvents(), EventNames({"enter", "finish"}));
}

// Moving and removing nodes

class MovedNodeTest : public FrameTest {
protected:
    MovedNodeTest() {
        scene->addChild(witness);
        takeEvents();
    }
    RefPtr<Witness> witness = Witness::create(events);
    Node* newParent = add();
};

TEST_F(MovedNodeTest, ANodeContinuesItsActionsUnderANewParent) {
    constexpr int half = 3;  // frames
    witness->runAction(sequence(wait(0.1f), record("done")));
    frames(half);
    newParent->addChild(witness);
    EXPECT_EQ(takeEvents(), EventNames({"exit", "enter", "finish"}));
    frames(1);  // the actions wait for one frame after the move
    frames(half);
    EXPECT_EQ(takeEvents(), EventNames({"done"}));
}

TEST_F(MovedNodeTest, ANodeRemovedWithoutCleanupPausesItsActions) {
    witness->runAction(sequence(wait(0.1f), record("done")));
    frames(5);
    witness->removeFromParent(/*cleanup=*/false);
    frames(20);
    newParent->addChild(witness);
    takeEvents();
    frames(2);
    EXPECT_EQ(takeEvents(), EventNames({"done"}));
}

TEST_F(MovedNodeTest, ANodeThatIsRemovedWithCleanupLosesItsActions) {
    witness->runAction(record("never"));
    witness->removeFromParent();
    newParent->addChild(witness);
    takeEvents();
    frames(2);
    EXPECT_EQ(takeEvents(), EventNames());
}

TEST_F(MovedNodeTest, ASecondCallOfOnExitHasNoEffect) {
    witness->onExit();
    witness->removeFromParent();  // calls `onExit` again
    EXPECT_FALSE(witness->isRunning());
}

// Time and physics

TEST_F(FrameTest, APausedGameResumesWithoutSkippingAhead) {
    Node* node = add();
    node->runAction(moveBy(1, {60, 0}));  // one point per frame
    director->runOnMainThread([this] { events.emplace_back("call"); });
    director->stopAnimation();
    frames(5);
    EXPECT_EQ(events, EventNames());
    director->startAnimation();
    longFrame(4);
    EXPECT_EQ(events, EventNames({"call"}));
    EXPECT_FLOAT_EQ(node->getPositionX(), 0) << "the first frame after the stop takes no time";
    frames(1);
    EXPECT_NEAR(node->getPositionX(), 1, 0.001);
}

// A ball is thrown to the right inside a box of 400 x 200 points.
class PhysicsTest : public FrameTest {
protected:
    static constexpr float radius = 10;

    static Node* throwBall(Scene* where) {
        showScene(where);
        Node* walls = Node::create();
        walls->setPhysicsBody(PhysicsBody::createEdgeBox({400, 200}, {0, 0, 0}));
        walls->setPosition(200, 100);
        walls->setVisible(false);
        where->addChild(walls);
        Node* ball = Node::create();
        PhysicsBody* body = PhysicsBody::createCircle(radius, {0.1f, 0, 0.5f});
        body->setMass(50);
        body->setVelocity({60, 0});
        ball->setPhysicsBody(body);
        ball->setPosition(100, 150);
        where->addChild(ball);
        return ball;
    }
    static Scene* sceneWithGravity() { return Scene::createWithPhysics({0, -2000}); }
};

TEST_F(PhysicsTest, BodiesMoveAndFallUntilTheyRestOnTheGround) {
    Node* ball = throwBall(sceneWithGravity());
    frames(6);
    EXPECT_NEAR(ball->getPositionX(), 106, 0.5);
    EXPECT_LT(ball->getPositionY(), 150);
    frames(60);
    EXPECT_NEAR(ball->getPositionY(), radius, 2);
}

TEST_F(PhysicsTest, BodiesDoNotMoveInASceneWithoutPhysics) {
    Node* ball = throwBall(Scene::create());
    frames(30);
    EXPECT_EQ(ball->getPosition(), Vec2(100, 150));
}

TEST_F(PhysicsTest, ABodyContinuesFromItsNewPosition) {
    Node* ball = throwBall(sceneWithGravity());
    frames(60);
    ball->setPosition(300, 100);
    frames(1);
    EXPECT_NEAR(ball->getPositionX(), 300, 2);
}

TEST_F(PhysicsTest, ANodeStopsWhenItsBodyIsRemoved) {
    Node* ball = throwBall(sceneWithGravity());
    frames(6);
    ball->setPhysicsBody(nullptr);
    const Vec2 position = ball->getPosition();
    frames(10);
    EXPECT_EQ(ball->getPosition(), position);
}

}  // namespace
}  // namespace engine
