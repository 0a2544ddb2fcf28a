// Functions of a node that are called in every frame or at an interval.
#include "SceneFixture.h"
#include "engine/base/Callback.h"
#include "engine/base/NotificationCenter.h"

namespace engine {
namespace {

// Records the calls of its timers.
class Ticker : public Node {
public:
    static Ticker* create() { return make<Ticker>(); }
    // The time step is stored before the hook runs, so a hook that reads `ticks.size()` counts the
    // current call as well.
    void tick(float seconds) {
        ticks.push_back(seconds);
        if (onTick) onTick();
    }
    void other(float) { ++others; }
    void update(float seconds) override { updates.push_back(seconds); }
    std::vector<float> ticks, updates;
    int others = 0;
    std::function<void()> onTick;
};

class TimerTest : public SceneTest {
protected:
    Ticker* addTicker() {
        auto* ticker = Ticker::create();
        scene->addChild(ticker);
        return ticker;
    }
    // Expects that the next call comes after exactly this many frames.
    static void expectNextTickAfter(int count, const Ticker* ticker) {
        // Checks both sides: with a count of 12, the first 11 frames must add no call and the 12th
        // must add exactly one, so a call that is early or late by a frame fails.
        const size_t before = ticker->ticks.size();
        frames(count - 1);
        EXPECT_EQ(ticker->ticks.size(), before);
        frames(1);
        EXPECT_EQ(ticker->ticks.size(), before + 1);
    }
    // At 60 frames per second: 0.2 * 60 = 12, 0.05 * 60 = 3 and 60 / 30 = 2.
    static constexpr float twelveFrames = 0.2f, threeFrames = 0.05f, twoFrames = 1.0f / 30;  // seconds
};

// Intervals

TEST_F(TimerTest, TimersKeepTheirInterval) {
    Ticker* node = addTicker();
    node->schedule(&Ticker::tick, twelveFrames);
    expectNextTickAfter(12, node);
    // The first call has already been counted, and 588 more frames give another 49. An error that
    // grew with each interval would shift a call over these 600 frames.
    frames(49 * 12);
    ASSERT_EQ(node->ticks.size(), 50u);
    for (const float seconds : node->ticks) EXPECT_NEAR(seconds, twelveFrames, 0.0001);
}

TEST_F(TimerTest, ALongFrameCausesOneCallAndDoesNotShiftTheNextOnes) {
    Ticker* node = addTicker();
    node->schedule(&Ticker::tick, twelveFrames);
    // Calls were due at frames 12, 24 and 36, but this single frame of 40 makes only one. The next
    // is due at 48, which is 8 frames later and not 12.
    longFrame(40);
    EXPECT_EQ(node->ticks.size(), 1u);
    expectNextTickAfter(48 - 40, node);  // calls are due in every 12th frame
}

// Here, rounding errors could cause an extra call.
TEST_F(TimerTest, AFrameOfExactlyThreeIntervalsCausesOneCall) {
    Ticker* node = addTicker();
    node->schedule(&Ticker::tick, twoFrames);
    // Six frames are three intervals of two. If the sum came out slightly short, the third
    // interval would still seem open and a further call would follow one frame later.
    longFrame(6);
    EXPECT_EQ(node->ticks.size(), 1u);
    expectNextTickAfter(2, node);
}

TEST_F(TimerTest, SchedulingATimerAgainChangesItsInterval) {
    Ticker* node = addTicker();
    node->schedule(&Ticker::tick, twelveFrames);
    frames(12);
    node->schedule(&Ticker::tick, threeFrames);
    // The new interval counts from the call in frame 12.
    expectNextTickAfter(3, node);
}

TEST_F(TimerTest, ATimerCanChangeItsOwnInterval) {
    Ticker* node = addTicker();
    node->schedule(&Ticker::tick);
    // Without an interval, the timer is called in the next frame. The hook then reschedules the
    // very timer that is calling it, and does so again in every later call.
    node->onTick = [node] { node->schedule(&Ticker::tick, twelveFrames); };
    expectNextTickAfter(1, node);
    expectNextTickAfter(12, node);
}

TEST_F(TimerTest, TimersStopWhileTheirNodeIsPaused) {
    Ticker* node = addTicker();
    node->schedule(&Ticker::tick, threeFrames);
    frames(3);
    node->pause();
    // The pause lasts 20 intervals, and none of them is made up for afterwards. It began right
    // after a call, so a full interval is left when the node resumes.
    frames(60);
    node->resume();
    expectNextTickAfter(3, node);
}

// Changes that a timer makes while it is called

TEST_F(TimerTest, ATimerMayStopItselfAndOthers) {
    Ticker* node = addTicker();
    node->schedule(&Ticker::tick);
    node->schedule(&Ticker::other);
    // `tick` was scheduled first and is called first, so it stops `other` before that one's turn
    // in the same frame. This is why `others` stays 0.
    node->onTick = [node] {
        node->unschedule(&Ticker::other);
        node->unschedule(&Ticker::other);  // has no effect the second time
        if (node->ticks.size() == 2) node->unschedule(&Ticker::tick);
    };
    frames(4);
    EXPECT_EQ(node->others, 0);
    EXPECT_EQ(node->ticks.size(), 2u);
}

TEST_F(TimerTest, AnUpdateThatIsScheduledByATimerStartsInTheNextFrame) {
    Ticker* node = addTicker();
    node->schedule(&Ticker::tick);
    // The hook runs in all four frames, but the updates come once each in frames 2, 3 and 4.
    // Scheduling the update repeatedly does not add a second one.
    node->onTick = [node] { node->scheduleUpdate(); };
    frames(4);
    EXPECT_EQ(node->updates.size(), 3u);
}

TEST_F(TimerTest, ATimerMayRemoveItsNode) {
    // A weak pointer does not keep the node alive, so it shows whether the node is destroyed. With
    // a `RefPtr`, the hook's copy would make the node own itself.
    const WeakPtr<Ticker> node = addTicker();
    node->schedule(&Ticker::tick);
    node->onTick = [node] { node->removeFromParent(); };
    frames(2);
    EXPECT_FALSE(node);
}

TEST_F(TimerTest, TheFirstFrameOfASceneHasAZeroTimeStep) {
    Scene* next = Scene::create();
    auto* node = Ticker::create();
    node->scheduleUpdate();
    next->addChild(node);
    Director::getInstance()->replaceScene(next);
    // The frame is four times as long as usual, yet the new scene gets a single update with a step
    // of 0.
    longFrame(4);
    EXPECT_EQ(node->updates, std::vector<float>({0}));
}

// Pointers to member functions

// `Node` is the second base class, so a pointer to the node differs from a pointer to the whole object.
struct Speaker {
    virtual ~Speaker() = default;
    virtual void speak() { words = "spoken"; }
    std::string words;
};
struct SpeakingNode : Speaker, Node {
    // Calls a virtual function that writes to a member of the first base class, so a wrongly
    // adjusted object pointer would show.
    void tick(float) { speak(); }
    void hear(Ref*) { words += " heard"; }
};

class SecondBaseTest : public TimerTest {
protected:
    // `node` is initialized before this body runs, although it is declared below.
    SecondBaseTest() { scene->addChild(node); }
    const RefPtr<SpeakingNode> node = make<SpeakingNode>();
};

TEST_F(SecondBaseTest, TimersWorkIfNodeIsTheSecondBaseClass) {
    node->schedule(&SpeakingNode::tick, 0.1f);
    // The interval is 6 frames, and the seventh is a margin.
    frames(7);
    EXPECT_EQ(node->words, "spoken");
    node->words.clear();
    node->unschedule(&SpeakingNode::tick);
    frames(7);
    EXPECT_EQ(node->words, "") << "`unschedule` finds the timer";
}

TEST_F(SecondBaseTest, CallbacksWorkIfNodeIsTheSecondBaseClass) {
    // `hear` appends instead of assigning, so the two ways of calling it leave two entries in
    // `words`.
    NotificationCenter::getInstance()->addObserver(node.get(), &SpeakingNode::hear, "news");
    post("news");
    Callback(node.get(), &SpeakingNode::hear)();
    EXPECT_EQ(node->words, " heard heard");
}

}  // namespace
}  // namespace engine
