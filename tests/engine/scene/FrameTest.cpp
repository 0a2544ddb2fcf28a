// The order of the director's work in a frame and at a change of scene, and the events that nodes receive.
#include "SceneFixture.h"
#include "engine/draw/ClippingNode.h"
#include "engine/render/Renderer.h"

namespace engine {
namespace {

// Records all events that it receives: the name of the node, then the event.
class Witness : public Node {
public:
    explicit Witness(EventNames& events, std::string name = "") : events(events) { setName(std::move(name)); }
    static Witness* create(EventNames& events, const std::string& name = "") {
        return autoreleased(new Witness(events, name));
    }
    // The `Node` part still exists while this destructor runs, so `note` can read the name here.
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
    // A reference to the fixture's list. Even the "deleted" event is written to it, so a witness
    // has to be deleted while the list still exists. `~SceneTest` ensures this by resetting the
    // director in its body, before the members of the fixture are destroyed.
    EventNames& events;
};

class FrameTest : public SceneTest {
protected:
    // The director outlives the test, so a renderer that stayed set would also draw in the tests
    // that follow. This runs before `~SceneTest` resets the director.
    ~FrameTest() override { director->setRenderer(nullptr); }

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
    constexpr float oneFrame = 1.0f / 60;
    // With an interval of one frame, the timer is due in the only frame that the test runs.
    witness->schedule(&Witness::timer, oneFrame);
    witness->scheduleUpdate();
    witness->startAnimating();
    witness->runAction(record("action"));
    director->setRenderer(makeBlankRenderer());
    director->runOnMainThread([this] { events.emplace_back("queue"); });
    Input::key(KeyListener::backKey);
    // Drops the "enter" and "finish" that `addChild` caused, because the scene is already running.
    // The key and the queued function are not lost: both wait for the next frame.
    takeEvents();
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"input", "queue", "action", "animate", "update", "timer", "draw"}));
}

// Each frame runs just the functions that were queued before it started on them, so a function
// that queues itself again cannot keep a frame from ending.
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
    // The witness "a" is deleted before "b" enters. Its creation was a frame ago, so the director
    // held the last reference to its scene.
    EXPECT_EQ(takeEvents(), EventNames({"a exit", "a cleanup", "a deleted", "b enter", "b finish"}));
}

// The second call replaces the scene that is still waiting. That scene never entered, so its
// witness gets neither "exit" nor "cleanup", only its deletion.
TEST_F(FrameTest, ASceneThatIsReplacedBeforeItsFirstFrameIsNeverShown) {
    director->replaceScene(sceneWithWitness("never "));
    showScene(sceneWithWitness("next "));
    // Nodes that were created in this frame live until its end, even if nothing refers to them.
    EXPECT_EQ(takeEvents(), EventNames({"next enter", "next finish", "never deleted"}));
}

TEST_F(FrameTest, ASceneThatIsCoveredByAnotherOneIsNotCleanedUp) {
    showScene(sceneWithWitness("below "));
    takeEvents();
    // Unlike `replaceScene`, `runScene` puts the scene on top of the stack. The covered scene
    // exits, but it is neither cleaned up nor deleted, so it could be shown again.
    director->runScene(sceneWithWitness("above "));
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"below exit", "above enter", "above finish"}));
}

// `replaceScene` only replaces a scene that is already being shown. Before the first frame there is none, so
// `root` stays on the stack below the new scene.
TEST_F(FrameTest, TheFirstSceneSurvivesBeingReplacedBeforeTheFirstFrame) {
    // Takes the fixture's scene off the stack, so that no scene is being shown when `root`
    // arrives.
    director->reset();
    director->runScene(sceneWithWitness("root "));
    director->replaceScene(Scene::create());
    frames(1);
    // Now a scene is being shown, and this replaces it. `root` lies below it and stays untouched,
    // hence no events.
    showScene(Scene::create());
    EXPECT_EQ(takeEvents(), EventNames());
    // Empties the stack and thereby releases `root`. It was never shown, so there is no "exit"
    // before "deleted".
    director->reset();
    EXPECT_EQ(takeEvents(), EventNames({"root deleted"}));
}

TEST_F(FrameTest, AStencilReceivesEachSceneEventOnce) {
    // A clipping node that sets its own stencil when it enters the scene.
    struct LateStencil : ClippingNode {
        RefPtr<Node> stencil;
        void onEnter() override {
            // At this point there is no stencil yet, so the base class has nothing to pass the
            // event to. The stencil arrives between the two events of the scene: it must still get
            // "enter", but must not get "finish" twice, once when it is set and once with the
            // scene.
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
    // The members below are already initialised here. The witness enters the running scene at
    // once, and `takeEvents` drops the two events of that.
    MovedNodeTest() {
        scene->addChild(witness);
        takeEvents();
    }
    static constexpr float sixFrames = 0.1f;  // seconds
    // This reference keeps the witness alive while it has no parent, even over many frames.
    RefPtr<Witness> witness = Witness::create(events);
    Node* newParent = add();
};

TEST_F(MovedNodeTest, ANodeContinuesItsActionsUnderANewParent) {
    witness->runAction(sequence(wait(sixFrames), record("done")));
    frames(3);
    newParent->addChild(witness);
    // The move causes no "cleanup", which would have ended the actions.
    EXPECT_EQ(takeEvents(), EventNames({"exit", "enter", "finish"}));
    // Three of the six frames have passed before the move. One frame of waiting and the other
    // three complete the action.
    frames(1 + 3);  // the actions wait for one frame after the move
    EXPECT_EQ(takeEvents(), EventNames({"done"}));
}

TEST_F(MovedNodeTest, ANodeRemovedWithoutCleanupPausesItsActions) {
    witness->runAction(sequence(wait(sixFrames), record("done")));
    // Five of six frames pass, so a single one is left. It must still be left after the 20 frames
    // outside the scene.
    frames(5);
    witness->removeFromParent(/*cleanup=*/false);
    takeEvents();
    frames(20);
    EXPECT_EQ(takeEvents(), EventNames()) << "the action would have ended by now";
    newParent->addChild(witness);
    takeEvents();
    // One frame of waiting after the node enters, then the last frame of the action.
    frames(1 + 1);
    EXPECT_EQ(takeEvents(), EventNames({"done"}));
}

TEST_F(MovedNodeTest, ANodeThatIsRemovedWithCleanupLosesItsActions) {
    witness->runAction(record("never"));
    witness->removeFromParent();
    newParent->addChild(witness);
    takeEvents();
    // The first frame would be the wait after entering, and the action would run in the second one
    // at the latest.
    frames(2);
    EXPECT_EQ(takeEvents(), EventNames());
}

TEST_F(MovedNodeTest, ASecondOnExitCallHasNoEffect) {
    witness->onExit();
    witness->removeFromParent();  // calls `onExit` again
    EXPECT_FALSE(witness->isRunning());
}

// Pausing the game

TEST_F(FrameTest, APausedGameResumesWithoutSkippingAhead) {
    Node* node = add();
    node->runAction(moveBy(1, {60, 0}));  // one point per frame
    director->runOnMainThread([this] { events.emplace_back("call"); });
    director->stopAnimation();
    // While the game is stopped, not even queued functions run.
    frames(5);
    EXPECT_EQ(events, EventNames());
    director->startAnimation();
    // The queue runs again in this frame, but its four sixtieths of a second count as zero.
    // Otherwise the node would jump by four points.
    longFrame(4);
    EXPECT_EQ(events, EventNames({"call"}));
    EXPECT_FLOAT_EQ(node->getPositionX(), 0) << "the duration of the first frame does not count";
    frames(1);
    EXPECT_NEAR(node->getPositionX(), 1, 0.001);
}

}  // namespace
}  // namespace engine
