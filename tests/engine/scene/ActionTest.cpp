// Actions change a node over several frames, or call a function. These tests check their duration, their
// result, and what happens if an action changes the list of actions while it runs. A frame takes a sixtieth
// of a second.
#include "SceneFixture.h"

namespace engine {
namespace {

class ActionTest : public SceneTest {
protected:
    static constexpr float sixFrames = 0.1f, twelveFrames = 0.2f;  // seconds

    // Returns the number of frames that the action takes.
    int framesOf(Action* action) {
        // Each action gets a new node, so the node is busy only because of this action.
        Node* node = add();
        node->runAction(action);
        int count = 0;
        // The limit ends the loop if an action never finishes. It has to stay above the longest
        // case, which takes 1800 frames.
        for (; node->isBusy() && count < 2000; ++count) frames(1);
        return count;
    }
    // A move of 60 points in one second makes the position in points equal to the number of
    // frames.
    static Action* onePointPerFrame() { return moveBy(1, {60, 0}); }
};

// Durations

TEST_F(ActionTest, ActionsLastExactlyTheirDuration) {
    struct Case {
        const char* what;
        // The reference keeps an action alive while the frames of the earlier cases run.
        RefPtr<Action> action;
        int frames;
    };
    // Together, these take 101.4 frames. They would take 200 if each wait were rounded up to whole frames.
    Actions hundredWaits;
    for (int i = 0; i < 100; ++i) hundredWaits.push_back(wait(0.0169f));
    // A call needs a frame only if it stands alone. At the end of a sequence it runs in the frame
    // in which the wait before it ends, so 0.1 s and 0.3 s give exactly 24 frames. Empty lists and
    // zero repetitions take no time at all. The nested case takes 6 frames and then the longer of
    // 12 and 3, which makes 18. Easing changes the progress, but not the duration.
    const Case cases[] = {
        {"a call waits for the next frame", record(""), 1},
        {"0.2 s", wait(0.2f), 12},
        {"a long time", wait(30), 1800},
        {"one step after another", sequence(wait(0.1f), wait(0.3f), record("")), 24},
        {"rounding errors do not add up", sequence(hundredWaits), 102},
        {"at the same time: the longest counts", together(wait(0.1f), wait(0.2f), record("")), 12},
        {"repeated", repeat(sequence(wait(0.05f), wait(0.05f)), 5), 30},
        {"empty lists", sequence(sequence(Actions()), together(Actions()), wait(0.1f)), 6},
        {"repeated 0 times", sequence(repeat(wait(1), 0), wait(0.1f)), 6},
        {"nested", sequence(wait(0.1f), together(sequence(wait(0.1f), wait(0.1f)), wait(0.05f))), 18},
        {"eased", easeIn(sequence(wait(0.1f), wait(0.1f)), 3), 12},
    };
    for (const Case& c : cases) EXPECT_EQ(framesOf(c.action), c.frames) << c.what;
}

TEST_F(ActionTest, ActionsTakeFewerFramesIfTheFramesAreLonger) {
    Node* node = add();
    node->runAction(wait(twelveFrames));
    // Three frames of four sixtieths each add up to the twelve of the wait, so the action is still
    // running after the second one.
    longFrame(4);
    longFrame(4);
    EXPECT_TRUE(node->isBusy());
    longFrame(4);
    EXPECT_FALSE(node->isBusy());
}

// At 90 degrees, only the edge of the card can be seen, so its width is 0.
TEST_F(ActionTest, ACardIsAlreadyRotatedInItsFirstFrame) {
    Node* card = add();
    card->setVisible(false);
    const float fromDegrees = 90, byDegrees = -90;
    card->runAction(
        sequence(wait(sixFrames), show(), orbit(twelveFrames, fromDegrees, byDegrees), record("turned")));
    card->setContentSize({100, 100});
    // The wait ends in the sixth frame, and the card appears in the same frame. The rotation must
    // already have set its first angle by then, or the card would be seen at its full width for a
    // moment.
    frames(6);
    EXPECT_TRUE(card->isVisible());
    EXPECT_NEAR(card->getBoundingBox().size.width, 0, 0.01);
    frames(12);
    EXPECT_EQ(events, EventNames({"turned"}));
    EXPECT_NEAR(card->getBoundingBox().size.width, 100, 0.01);
    // The rotation narrows the card without leaving a changed scale behind.
    EXPECT_EQ(card->getScaleX(), 1);
}

TEST_F(ActionTest, AnEndlessActionWithoutDurationRunsOncePerFrame) {
    // The sequence takes no time, so repeating it until time has passed would never end. One round
    // per frame is the limit.
    add()->runAction(forever(sequence(record("x"), record("y"))));
    frames(3);
    EXPECT_EQ(events, EventNames({"x", "y", "x", "y", "x", "y"}));
}

TEST_F(ActionTest, AnEndlessActionRunsAtItsInterval) {
    add()->runAction(forever(sequence(wait(sixFrames), record("x"))));
    frames(10 * 6);
    // One call is due every 6 frames, and the tenth falls exactly on the last frame. Rounding
    // errors must not delay it.
    EXPECT_EQ(events.size(), 10u);
}

// Beginning and pausing

TEST_F(ActionTest, ActionsStartInTheFrameAfterTheirNodeEnters) {
    Scene* next = Scene::create();
    Node* node = Node::create();
    // The actions are given to the node before it belongs to a running scene, so they have to wait
    // for it to enter.
    node->runAction(sequence(hide(), onePointPerFrame()));
    next->addChild(node);
    Director::getInstance()->replaceScene(next);
    longFrame(4);
    // The call without duration already takes effect in the first frame, while the move begins to
    // count time only in the next.
    EXPECT_FALSE(node->isVisible());
    EXPECT_EQ(node->getPositionX(), 0) << "building the scene takes long, and this time does not count";
    frames(1);
    EXPECT_NEAR(node->getPositionX(), 1, 0.001);
}

TEST_F(ActionTest, ANodeThatIsAddedDuringAFrameStartsInTheNextOne) {
    Node* node = nullptr;
    // The function runs during the next frame, so the node does not exist before that. It refers
    // to local variables, which is fine because the frame passes before the test ends.
    Director::getInstance()->runOnMainThread([&] {
        node = add();
        node->runAction(onePointPerFrame());
    });
    frames(1);
    EXPECT_EQ(node->getPositionX(), 0);
    // A single step of two sixtieths moves the node by 2 points, so the whole length of this frame
    // counts.
    longFrame(2);
    EXPECT_NEAR(node->getPositionX(), 2, 0.001);
}

TEST_F(ActionTest, ActionsWaitWhileANodeIsPausedButNotWhileItIsHidden) {
    Node* node = add();
    // The last call takes no time and would normally run in the same frame as the pause. The
    // sequence has to notice the pause and hold it back.
    node->runAction(sequence(wait(sixFrames), call([node] { node->pause(); }), record("after")));
    node->setVisible(false);
    // The pause comes after 6 frames, and 10 more show that nothing happens during it. Because the
    // node is paused at the end, the wait must have gone on while the node was hidden.
    frames(6 + 10);
    EXPECT_TRUE(node->isPaused());
    EXPECT_EQ(events, EventNames());
    node->resume();
    frames(1);
    EXPECT_EQ(events, EventNames({"after"}));
}

// Changes while an action runs

TEST_F(ActionTest, ACallbackMayRemoveTheNodeOrStopItsActions) {
    struct Case {
        const char* what;
        std::function<void(Node*)> ending;
    };
    Case cases[] = {
        {"node removed", [](Node* node) { node->removeFromParent(); }},
        {"actions stopped", [](Node* node) { node->stopAllActions(); }},
        {"parent removed", [](Node* node) { node->getParent()->removeFromParent(); }},
        {"actions stopped and replaced",
         [](Node* node) {
             node->stopAllActions();
             node->runAction(wait(9));
         }},
    };
    for (const Case& c : cases) {
        events.clear();
        // The node gets a parent of its own below the scene, so one of the cases can remove that
        // parent.
        Node* node = add(add());
        auto end = call([this, node, &c] {
            c.ending(node);
            node->setTag(7);  // must not crash, because the node is still alive
            // This is recorded after the change, which shows that the callback runs to its end
            // even if its own action has just been stopped.
            events.emplace_back("end");
        });
        // Three things must not happen after the callback: the step beside it, the step after it,
        // and the second action, which is due in the same frame.
        node->runAction(sequence(wait(sixFrames), together(end, record("beside")), record("after")));
        node->runAction(sequence(wait(sixFrames), record("other")));
        frames(10);  // long enough for all of these actions
        EXPECT_EQ(events, EventNames({"end"})) << c.what;
    }
}

TEST_F(ActionTest, AnActionMayRestartItself) {
    Node* node = add();
    RefPtr<Action> loop;
    bool isFirstRun = true;
    // The function refers to the variable, not to its value, so it finds the finished sequence
    // when it runs, although the variable is still empty here. It also adds no reference that
    // would make the sequence own itself.
    loop = sequence(record("a"), call([&] {
                        if (!isFirstRun) return;
                        isFirstRun = false;
                        node->stopAllActions();
                        node->runAction(loop);
                    }),
                    record("b"));
    node->runAction(loop);
    frames(3);
    // The first run ends after its "a", because the callback stops it. The restarted run gives "a"
    // and "b" in the next frame, since the callback now returns at once.
    EXPECT_EQ(takeEvents(), EventNames({"a", "a", "b"}));
    EXPECT_FALSE(node->isBusy());
    node->runAction(loop);
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"a", "b"}));
}

TEST_F(ActionTest, AnActionCanRunSeveralTimesAtOnce) {
    Action* move = moveBy(sixFrames, {10, 0});
    Node *one = add(), *two = add();
    // The same action object appears twice in one sequence and also runs on the second node at the
    // same time. Its start and progress must therefore belong to each run and not to the shared
    // object.
    one->runAction(sequence(move, move));
    two->runAction(move);
    frames(2 * 6);
    EXPECT_NEAR(one->getPositionX(), 20, 0.001);
    EXPECT_NEAR(two->getPositionX(), 10, 0.001);
}

TEST_F(ActionTest, StoppingAnActionByItsTagOnlyAffectsOneNode) {
    constexpr int tag = 3;
    Action* action = wait(1);
    action->setTag(tag);
    Node *one = add(), *two = add();
    one->runAction(action);
    two->runAction(action);
    // Both nodes run the same object with the same tag, so the search must be limited to the
    // actions of one node.
    two->stopActionByTag(tag);
    EXPECT_EQ(two->runningActions(), 0);
    EXPECT_EQ(one->runningActions(), 1);
}

// Results

TEST_F(ActionTest, ActionsReachTheirEndValues) {
    struct Case {
        const char* what;
        RefPtr<Action> action;
        std::function<bool(Node*)> holds;
    };
    auto near = [](float a, float b) { return std::abs(a - b) < 0.01f; };
    auto at = [near](Vec2 p) {
        // The position and the helper are copied into the returned function, because it is called
        // after this one has returned.
        return [p, near](Node* n) { return near(n->getPositionX(), p.x) && near(n->getPositionY(), p.y); };
    };
    // The longest case, there and back along the curve, takes 24 frames. The rest of the time
    // shows that nothing changes after the end.
    constexpr int longestAction = 40;  // frames
    constexpr Vec2 start{100, 100};
    // The points are relative to the start. The same curve is used in two cases, forwards and
    // together with its reverse.
    auto* arc = easeExponentialIn(bezierBy(0.2f, {0, 90}, {50, 80}, {70, 10}));
    // The two moves reach (10, 5) only if each adds its own change instead of overwriting the
    // position. The rotation is not wrapped at a full turn, so 350 and 20 degrees give 370. The
    // scale is multiplied after it has been set: 2 and 3 become 4 and 6.
    Case cases[] = {
        {"a point, exactly", moveTo(0.2f, {0.1f, 0.7f}),
         [](Node* n) { return n->getPosition() == Vec2(0.1f, 0.7f); }},
        {"two moves add up", together(moveTo(0.2f, {10, 0}), moveBy(0.1f, {0, 5})), at({10, 5})},
        {"there and back", sequence(arc, arc->reverse()), at(start)},
        {"a curve", arc, at(start + Vec2(70, 10))},
        {"through the points", splineTo(0.3f, {{1, 1}, {5, 5}, {9, 1}}, 0), at({9, 1})},
        {"a turn to 350 degrees, and another one", sequence(turnTo(0.1f, 350), turnBy(0.1f, 20)),
         [near](Node* n) { return near(n->getRotation(), 370); }},
        {"growing", sequence(scaleTo(0.1f, 2, 3), scaleBy(0.1f, 2)),
         [near](Node* n) { return near(n->getScaleX(), 4) && near(n->getScaleY(), 6); }},
        {"fading", sequence(fadeOut(0.1f), fadeTo(0.1f, 90)), [](Node* n) { return n->getOpacity() == 90; }},
        {"an instant there and back", sequence(hide(), hide()->reverse()),
         [](Node* n) { return n->isVisible(); }},
    };
    for (const Case& c : cases) {
        Node* node = add();
        node->setPosition(start);
        node->runAction(c.action);
        frames(longestAction);
        EXPECT_TRUE(c.holds(node)) << c.what << ": " << node->getPositionX() << ", " << node->getPositionY();
        EXPECT_FALSE(node->isBusy()) << c.what;
    }
}

TEST_F(ActionTest, AnActionWithAFixedEndValueCannotBeReversed) {
    // One step that cannot be reversed is enough to make the result for the whole sequence null.
    EXPECT_EQ(sequence(moveTo(1, {}), wait(1))->reverse(), nullptr) << "its start is not known yet";
}

TEST_F(ActionTest, ATurnBy180DegreesIsClockwise) {
    Node* node = add();
    // Both directions are equally long for half a turn. If the second turn went back the way it
    // came, the node would be at 90 degrees instead of 270 in its middle.
    node->runAction(forever(sequence(turnTo(sixFrames, 180), turnTo(sixFrames, 360))));
    constexpr int quarterTurn = 3;  // frames
    for (int i = 0; i < 4; ++i) {
        frames(quarterTurn);
        // A half turn takes 6 frames, so the node is at 90 degrees after 3 and at 270 after 6
        // more. The remainder is taken because the angle may keep growing from round to round.
        EXPECT_NEAR(std::fmod(node->getRotation(), 360), 90, 0.1);
        frames(2 * quarterTurn);
        EXPECT_NEAR(std::fmod(node->getRotation(), 360), 270, 0.1);
        frames(quarterTurn);
    }
}

TEST_F(ActionTest, SequencesCanBeEased) {
    Node* node = add();
    // The call lies in the middle of the inner sequence, so it is due when the eased progress
    // passes 0.5.
    node->runAction(easeIn(sequence(wait(0.5f), record("half"), moveBy(0.5f, {100, 0})), 3));
    // After n frames, the eased sequence has completed (n / 60)^3 of its duration: 0.481 after 47 frames, and
    // 0.512 after 48.
    frames(47);
    EXPECT_EQ(events, EventNames());
    frames(1);
    EXPECT_EQ(events, EventNames({"half"}));
    // The progress of 0.512 is 0.012 past the middle, which is 2.4 percent of the second half and
    // so 2.4 of the 100 points.
    EXPECT_NEAR(node->getPositionX(), 2.4, 0.1);
    // These complete the 60 frames, where eased and real progress meet again at 1.
    frames(12);
    EXPECT_NEAR(node->getPositionX(), 100, 0.01);
    EXPECT_FALSE(node->isBusy());
}

}  // namespace
}  // namespace engine
