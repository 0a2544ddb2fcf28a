/*
 * Checks how actions, timers and `update` calls advance with the time of each frame. The tests put
 * nodes into the running scene of the fixture, step it by sixtieths of a second and compare the
 * number of frames, the words in `events`, or the values that a `Ticker` has stored. Durations are
 * mostly whole numbers of frames, such as 0.1 s for six, so an error of one frame shows. Several
 * tests change nodes, timers or actions from inside a call that these have started, where the
 * order within the frame matters.
 */
#include "SceneFixture.h"
#include "engine/base/Callback.h"
#include "engine/base/NotificationCenter.h"

namespace engine {
namespace {

class TimeTest : public SceneTest {
protected:
    // Returns the number of frames that the action takes.
    int framesOf(Action* action, int sixtieths = 1) {
        Node* node = add();
        node->runAction(action);
        int count = 0;
        // The limit is above the longest case, 1800 frames, so an action that never ends fails the
        // test instead of blocking it.
        for (; node->isBusy() && count < 2000; ++count) frames(1, sixtieths);
        return count;
    }
};

class Ticker : public Node {
public:
    static Ticker* create() { return make<Ticker>(); }
    void tick(float seconds) {
        ticks.push_back(seconds);
        // Called after the entry has been added, so the function finds the current call already
        // counted in `ticks`.
        if (onTick) onTick();
    }
    void other(float) { ++others; }
    void update(float seconds) override { updates.push_back(seconds); }
    std::vector<float> ticks, updates;
    int others = 0;
    std::function<void()> onTick;
};

TEST_F(TimeTest, ActionsTakeAsLongAsTheyShould) {
    struct Case {
        const char* what;
        // Owns the action, because the cases are run one after another and later ones have to
        // survive many frames before their turn.
        RefPtr<Action> action;
        int frames;
    };
    Actions hundred;
    // Each wait is slightly longer than a frame (1.014 frames). Together they take 101.4 frames
    // and end in frame 102. If each one started only at the beginning of a frame, they would take
    // 200.
    for (int i = 0; i < 100; ++i) hundred.push_back(wait(0.0169f));
    // Parts without duration add no frame: they run in the frame in which the part before them
    // ends. Easing changes the pace, not the total time.
    Case cases[] = {
        {"a call waits for the next frame", record(""), 1},
        {"0.2 s", wait(0.2f), 12},
        {"a long time", wait(30), 1800},
        {"one step after another", sequence(wait(0.1f), wait(0.3f), record("")), 24},
        {"rounding errors do not add up", sequence(hundred), 102},
        {"at the same time: the longest counts", together(wait(0.1f), wait(0.2f), record("")), 12},
        {"repeated", repeat(sequence(wait(0.05f), wait(0.05f)), 5), 30},
        {"empty lists", sequence(sequence(Actions()), together(Actions()), wait(0.1f)), 6},
        {"repeated 0 times", sequence(repeat(wait(1), 0), wait(0.1f)), 6},
        {"nested", sequence(wait(0.1f), together(sequence(wait(0.1f), wait(0.1f)), wait(0.05f))), 18},
        {"eased", easeIn(sequence(wait(0.1f), wait(0.1f)), 3), 12},
    };
    for (const Case& c : cases) EXPECT_EQ(framesOf(c.action), c.frames) << c.what;
    // Twelve sixtieths in steps of four.
    EXPECT_EQ(framesOf(wait(0.2f), 4), 3);
}

TEST_F(TimeTest, TheNextPartOfASequenceStartsInTheSameFrame) {
    Node* card = add();
    card->setVisible(false);
    card->runAction(sequence(wait(0.1f), show(), orbit(0.2f, 90, -90), record("turned")));
    card->setContentSize({100, 100});
    // In the sixth frame the wait ends, the card appears and the turn begins at 90 degrees, where
    // its width is zero. If the turn began a frame later, the card would flash up at full width.
    frames(6);
    EXPECT_TRUE(card->isVisible());
    EXPECT_NEAR(card->getBoundingBox().size.width, 0, 0.01);
    frames(12);
    EXPECT_EQ(events, EventNames({"turned"}));
    EXPECT_NEAR(card->getBoundingBox().size.width, 100, 0.01);
    // The turn changes the box of the card but leaves its scale alone.
    EXPECT_EQ(card->getScaleX(), 1);
}

// A round without duration ends at once. Starting the next round in the same frame would never
// come to an end, so it waits for the next one.
TEST_F(TimeTest, AnEndlessActionWithoutDurationRunsOncePerFrame) {
    Node* node = add();
    node->runAction(forever(sequence(record("x"), record("y"))));
    frames(3);
    EXPECT_EQ(events, EventNames({"x", "y", "x", "y", "x", "y"}));
    events.clear();
    node->stopAllActions();
    node->runAction(forever(sequence(wait(0.1f), record("x"))));
    frames(60);
    // One round takes six frames, so there are ten in 60.
    EXPECT_EQ(events.size(), 10u);
}

TEST_F(TimeTest, TimersKeepTheirInterval) {
    auto* node = Ticker::create();
    scene->addChild(node);
    node->schedule(&Ticker::tick, 0.2f);
    frames(11);
    EXPECT_EQ(node->ticks.size(), 0u);
    frames(1);
    EXPECT_EQ(node->ticks.size(), 1u);
    // 600 frames in total are 10 seconds, or 50 intervals. Even a small delay per call would add
    // up and lose one.
    frames(588);
    ASSERT_EQ(node->ticks.size(), 50u);
    for (float tick : node->ticks) EXPECT_NEAR(tick, 0.2, 0.0001);

    // After a long frame, the timer is called only once, and the next calls are still due at whole intervals.
    node->ticks.clear();
    // The last call was in frame 600, and this step leads to 640. Calls were due at 612, 624 and
    // 636, but just one is made. The next is due at 648, eight frames later.
    frames(1, 40);
    EXPECT_EQ(node->ticks.size(), 1u);
    frames(7);
    EXPECT_EQ(node->ticks.size(), 1u);
    frames(1);
    EXPECT_EQ(node->ticks.size(), 2u);

    // Scheduling a timer again only changes its interval.
    node->schedule(&Ticker::tick, 0.05f);
    // The new interval counts from the call that has just been made, in frame 648.
    frames(3);
    EXPECT_EQ(node->ticks.size(), 3u);
    node->pause();
    // Paused time does not count, so the next call comes three frames after `resume`.
    frames(60);
    node->resume();
    frames(3);
    EXPECT_EQ(node->ticks.size(), 4u);

    // If a timer gets an interval inside its own call, the next call comes after a whole interval.
    auto* slowed = Ticker::create();
    scene->addChild(slowed);
    // Without an interval, the timer is called in every frame. The first call then sets 12 frames,
    // so the second call comes in frame 13.
    slowed->schedule(&Ticker::tick);
    slowed->onTick = [slowed] { slowed->schedule(&Ticker::tick, 0.2f); };
    frames(1 + 11);
    EXPECT_EQ(slowed->ticks.size(), 1u);
    frames(1);
    EXPECT_EQ(slowed->ticks.size(), 2u);

    // The same for a frame that is several intervals long. Here, rounding errors could cause an extra call.
    auto* fast = Ticker::create();
    scene->addChild(fast);
    fast->schedule(&Ticker::tick, 1.0f / 30);
    // Six frames are three intervals of two. One call is made, and the next is due in frame 8, not
    // in frame 7.
    frames(1, 6);
    frames(1);
    EXPECT_EQ(fast->ticks.size(), 1u);
    frames(1);
    EXPECT_EQ(fast->ticks.size(), 2u);
}

// `Node` is the second base class, so a pointer to the node differs from a pointer to the whole object.
struct Speaker {
    virtual ~Speaker() = default;
    // Replaces the words instead of adding to them. If the timer ran again later, it would erase
    // each " heard", which is how the test notices a timer that was not stopped.
    virtual void speak() { words = "spoken"; }
    std::string words;
};
struct SpeakingNode : Speaker, Node {
    void tick(float) { speak(); }
    void hear(Ref*) { words += " heard"; }
};

// Timers, notifications and callbacks are given a method of the whole object. If they called it
// with the address of the `Node` part, it would not find `words` in its place.
TEST_F(TimeTest, NodeMayBeTheSecondBaseClass) {
    RefPtr<SpeakingNode> node = make<SpeakingNode>();
    scene->addChild(node);
    node->schedule(&SpeakingNode::tick, 0.1f);
    frames(7);
    EXPECT_EQ(node->words, "spoken");
    NotificationCenter::getInstance()->addObserver(node.get(), &SpeakingNode::hear, "news");
    post("news");
    Callback(node.get(), &SpeakingNode::hear)();
    EXPECT_EQ(node->words, "spoken heard heard");
    node->unschedule(&SpeakingNode::tick);
    frames(7);
    EXPECT_EQ(node->words, "spoken heard heard") << "`unschedule` finds the timer";
}

TEST_F(TimeTest, TimersMayBeChangedWhileTheyRun) {
    auto* node = Ticker::create();
    scene->addChild(node);
    node->schedule(&Ticker::tick);
    node->schedule(&Ticker::other);
    // `tick` was scheduled first, so it removes `other` before that is called even once. Removing
    // it again has no effect.
    node->onTick = [node] {
        node->unschedule(&Ticker::other);
        node->unschedule(&Ticker::other);
        node->scheduleUpdate();
        // The timer ends itself in its second call, while it is running.
        if (node->ticks.size() == 2) node->unschedule(&Ticker::tick);
    };
    frames(4);
    EXPECT_EQ(node->others, 0);
    EXPECT_EQ(node->ticks.size(), 2u);
    // `update` comes before the timers in a frame. It is scheduled during the first frame and
    // therefore runs in the other three, once in each, although it was scheduled twice.
    EXPECT_EQ(node->updates.size(), 3u);

    WeakPtr<Node> watched(node);
    node->schedule(&Ticker::tick);
    // By now only the scene refers to the node, so the timer removes the last owner of the node it
    // belongs to.
    node->onTick = [node] { node->removeFromParent(); };
    frames(2);
    EXPECT_FALSE(watched);
}

TEST_F(TimeTest, ActionsStartInTheFrameAfterTheirNodeEnters) {
    Scene* next = Scene::create();
    auto* own = Ticker::create();
    own->scheduleUpdate();
    own->runAction(sequence(hide(), moveBy(1, {60, 0})));
    next->addChild(own);
    Director::getInstance()->replaceScene(next);
    // The first frame of a scene counts as zero seconds, however long it takes. Immediate steps
    // like `hide` already run, but the movement does not skip ahead by four points.
    frames(1, 4);
    EXPECT_FALSE(own->isVisible());
    EXPECT_EQ(own->getPositionX(), 0);
    EXPECT_EQ(own->updates, std::vector<float>({0}));
    frames(1);
    EXPECT_NEAR(own->getPositionX(), 1, 0.001);

    Node* later = nullptr;
    // Queued functions run before the actions of the same frame. The new action could thus move in
    // the frame in which its node enters, but the time of that frame belongs to the past.
    Director::getInstance()->runOnMainThread([&] {
        later = Node::create();
        later->runAction(moveBy(1, {60, 0}));
        next->addChild(later);
    });
    frames(1);
    EXPECT_EQ(later->getPositionX(), 0);
    frames(1, 2);
    EXPECT_NEAR(later->getPositionX(), 2, 0.001);
}

TEST_F(TimeTest, ACallMayRemoveItsNodeOrStopItsActions) {
    struct Case {
        const char* what;
        std::function<void(Node*)> ending;
    };
    Case cases[] = {
        {"removed", [](Node* node) { node->removeFromParent(); }},
        {"stopped", [](Node* node) { node->stopAllActions(); }},
        {"parent removed", [](Node* node) { node->getParent()->removeFromParent(); }},
        {"stopped and replaced",
         [](Node* node) {
             node->stopAllActions();
             node->runAction(wait(9));
         }},
    };
    for (const Case& c : cases) {
        events.clear();
        // The node gets a parent of its own, so that the case "parent removed" does not remove the
        // scene.
        Node* node = add(add());
        auto end = call([this, node, &c] {
            c.ending(node);
            node->setTag(7);  // must not crash, because the node is still alive
            events.emplace_back("end");
        });
        // Once `end` has run, nothing else may follow: not "beside", which is due in the same
        // step, not "after", and not the second action of the node.
        node->runAction(sequence(wait(0.1f), together(end, record("beside")), record("after")));
        node->runAction(sequence(wait(0.1f), record("other")));
        frames(10);
        EXPECT_EQ(events, EventNames({"end"})) << c.what;
    }
}

TEST_F(TimeTest, AnActionMayRestartItself) {
    Node* node = add();
    RefPtr<Action> round;
    int rounds = 0;
    // The first round adds "a", stops itself and starts again, so its "b" is dropped. The second
    // round passes the call and adds "a" and "b". When the action is run once more below, `rounds`
    // is already above 1, which gives two more words.
    round = sequence(record("a"), call([&] {
                         if (++rounds > 1) return;
                         node->stopAllActions();
                         node->runAction(round);
                     }),
                     record("b"));
    node->runAction(round);
    frames(3);
    EXPECT_EQ(events, EventNames({"a", "a", "b"}));
    EXPECT_FALSE(node->isBusy());
    node->runAction(round);
    frames(1);
    EXPECT_EQ(events.size(), 5u);
    round = nullptr;
}

TEST_F(TimeTest, AnActionInUseIsCloned) {
    Action* move = moveBy(0.1f, {10, 0});
    Node *one = add(), *two = add();
    // The same object appears twice here and once more on the other node. An action stores its
    // progress, so without copies the three uses would disturb each other.
    one->runAction(sequence(move, move));
    two->runAction(move);
    Action* tagged = wait(9);
    tagged->setTag(3);
    one->runAction(tagged);
    two->runAction(tagged);
    // All movements have ended after 12 frames. What remains on each node is the long wait.
    frames(20);
    EXPECT_NEAR(one->getPositionX(), 20, 0.001);
    EXPECT_NEAR(two->getPositionX(), 10, 0.001);
    EXPECT_EQ(two->runningActions(), 1);
    // The copy has the same tag, and stopping it leaves the action of the other node running.
    two->stopActionByTag(3);
    EXPECT_EQ(two->runningActions(), 0);
    EXPECT_EQ(one->runningActions(), 1);
}

TEST_F(TimeTest, ActionsReachTheirEndValues) {
    struct Case {
        const char* what;
        RefPtr<Action> action;
        std::function<bool(Node*)> holds;
    };
    auto near = [](float a, float b) { return std::abs(a - b) < 0.01f; };
    auto at = [near](Vec2 p) {
        return [p, near](Node* n) { return near(n->getPositionX(), p.x) && near(n->getPositionY(), p.y); };
    };
    auto* arc = easeExponentialIn(bezierBy(0.2f, {0, 90}, {50, 80}, {70, 10}));
    // Each node starts at (100, 100), so the curve by (70, 10) ends at (170, 110). Of two moves at
    // the same time, each adds its own change instead of overwriting the position: (10, 0) and (0,
    // 5) give (10, 5). Turning from 0 to 350 goes ten degrees back but ends with the value 350, so
    // 20 more give 370, not 10.
    Case cases[] = {
        {"a point, exactly", moveTo(0.2f, {0.1f, 0.7f}),
         [](Node* n) { return n->getPosition() == Vec2(0.1f, 0.7f); }},
        {"two moves add up", together(moveTo(0.2f, {10, 0}), moveBy(0.1f, {0, 5})), at({10, 5})},
        {"there and back", sequence(arc, arc->reverse()), at({100, 100})},
        {"a curve", arc, at({170, 110})},
        {"through the points", splineTo(0.3f, {{1, 1}, {5, 5}, {9, 1}}, 0), at({9, 1})},
        {"the shorter way", sequence(turnTo(0.1f, 350), turnBy(0.1f, 20)),
         [near](Node* n) { return near(n->getRotation(), 370); }},
        {"growing", sequence(scaleTo(0.1f, 2, 3), scaleBy(0.1f, 2)),
         [near](Node* n) { return near(n->getScaleX(), 4) && near(n->getScaleY(), 6); }},
        {"fading", sequence(fadeOut(0.1f), fadeTo(0.1f, 90)), [](Node* n) { return n->getOpacity() == 90; }},
        {"an instant there and back", sequence(hide(), hide()->reverse()),
         [](Node* n) { return n->isVisible(); }},
    };
    for (const Case& c : cases) {
        Node* node = add();
        node->setPosition(100, 100);
        node->runAction(c.action);
        // Longer than the longest case, which takes 24 frames.
        frames(40);
        EXPECT_TRUE(c.holds(node)) << c.what << ": " << node->getPositionX() << ", " << node->getPositionY();
        EXPECT_FALSE(node->isBusy()) << c.what;
    }
    // `moveTo` only knows its end, not where it will start, so the sequence has no way back.
    EXPECT_EQ(sequence(moveTo(1, {}), wait(1))->reverse(), nullptr);
}

// Both directions are equally long here. If the second turn went back, the node would be at 90
// degrees again where the test expects 270.
TEST_F(TimeTest, ATurnBy180DegreesIsClockwise) {
    Node* node = add();
    node->runAction(forever(sequence(turnTo(0.1f, 180), turnTo(0.1f, 360))));
    for (int i = 0; i < 4; ++i) {
        frames(3);
        // The angle may grow beyond 360 from round to round, so only the remainder is compared.
        EXPECT_NEAR(std::fmod(node->getRotation(), 360), 90, 0.1);
        frames(6);
        EXPECT_NEAR(std::fmod(node->getRotation(), 360), 270, 0.1);
        frames(3);
    }
}

TEST_F(TimeTest, SequencesCanBeEased) {
    Node* node = add();
    // The share of the time that has passed is raised to the third power, and this decides how far
    // the whole sequence is. Its second half begins at 0.5.
    node->runAction(easeIn(sequence(wait(0.5f), record("half"), moveBy(0.5f, {100, 0})), 3));
    frames(47);  // (47/60)^3 = 0.481
    EXPECT_EQ(events, EventNames());
    frames(1);  // (48/60)^3 = 0.512
    EXPECT_EQ(events, EventNames({"half"}));
    // The sequence is at 0.512, so the movement has done 0.012 of its 0.5, or 2.4 of 100 points,
    // in the same frame in which the wait ended.
    EXPECT_NEAR(node->getPositionX(), 2.4, 0.1);
    frames(12);
    EXPECT_NEAR(node->getPositionX(), 100, 0.01);
    EXPECT_FALSE(node->isBusy());
}

TEST_F(TimeTest, ActionsWaitWhileANodeIsPausedButNotWhileItIsHidden) {
    Node* node = add();
    // "after" would normally follow in the same frame. The pause takes effect immediately, in the
    // middle of the sequence.
    node->runAction(sequence(wait(0.1f), call([node] { node->pause(); }), record("after")));
    node->setVisible(false);
    frames(10);
    EXPECT_EQ(events, EventNames());
    node->resume();
    // One frame is enough, because the wait has already passed while the node was hidden.
    frames(1);
    EXPECT_EQ(events, EventNames({"after"}));
}

}  // namespace
}  // namespace engine
