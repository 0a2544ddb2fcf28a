// The eyes and fingers of tests that play the game: finds texts and buttons, touches them, and lets time
// pass.
#include "SimulatedUser.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "SceneManager.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "host/Finger.h"
#include "host/Headless.h"
#include "host/NodeTree.h"

namespace {

// Rounds down. The product is a `float`, because a `double` could be 5.9999999 instead of 6.
int framesIn(double seconds, int framesPerSecond) {
    // For example, 0.7f seconds at 60 frames per second give 42 frames. Less than one frame's time
    // gives 0, so nothing runs.
    return static_cast<int>(static_cast<float>(seconds) * static_cast<float>(framesPerSecond));
}

void runFrame(int framesPerSecond) {
    Director::getInstance()->step(1.f / static_cast<float>(framesPerSecond));
}

// Usually, a failed ASSERT only ends the function that contains it. This listener throws, which ends the
// test.
class FailedAssertEndsTest : public testing::EmptyTestEventListener {
    void OnTestPartResult(const testing::TestPartResult& result) override {
        // A failed EXPECT is not fatal, so it passes through here and the test goes on.
        if (result.type() == testing::TestPartResult::kFatalFailure)
            throw testing::AssertionException(result);
    }
};
// This initializer runs before `main`, so the listener is in place for every test. GoogleTest owns
// the listener after `Append` and deletes it.
const bool isRegistered = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new FailedAssertEndsTest);
    return true;
}();

}  // namespace

// --- Looking

Node* SimulatedUser::shown(const std::string& nameOrText) {
    return findShown(Director::getInstance()->getRunningScene(), nameOrText);
}

std::string SimulatedUser::textIn(const std::string& name) {
    Node* node = shown(name);
    return node ? textOf(node) : "";
}

Vec2 SimulatedUser::placeOf(const std::string& nameOrText) {
    const Node* node = shown(nameOrText);
    // Has to come before `middleOf`, which would otherwise get a null node.
    require(node, nameOrText + " is not visible.");
    return middleOf(node);
}

void SimulatedUser::require(bool condition, const std::string& problem) {
    ASSERT_TRUE(condition) << problem;  // throws (see `FailedAssertEndsTest`)
}

int SimulatedUser::stage() {
    return SceneManager::getInctanse()->m_curStage;
}

// --- Waiting

void SimulatedUser::settle() {
    Headless::settle();
}

// Settles before each frame, so replies to requests from one frame have arrived before the clock
// moves on to the next.
void SimulatedUser::play(double seconds, int framesPerSecond) {
    for (int frames = framesIn(seconds, framesPerSecond); frames > 0; --frames) {
        settle();
        runFrame(framesPerSecond);
    }
}

void SimulatedUser::playWithoutReplies(double seconds, int framesPerSecond) {
    for (int frames = framesIn(seconds, framesPerSecond); frames > 0; --frames) runFrame(framesPerSecond);
}

void SimulatedUser::playFrame() {
    runFrame(usualFramesPerSecond);
}

// Checks the condition before each step of six frames, so one that is already true costs no game
// time. 600 steps of 0.1 s make up the minute. `isDone` is called again for the result, so it must
// give the same answer twice in a row.
bool SimulatedUser::playUntil(const std::function<bool()>& isDone) {
    constexpr int attempts = 600;
    for (int i = 0; i < attempts && !isDone(); ++i) play(0.1f);
    return isDone();
}

// Sleeps 10 ms for each 0.01 s of game time, so the game's clock roughly keeps pace with the real
// one while messages arrive. It does not call `settle`.
bool SimulatedUser::playInRealTimeUntil(const std::function<bool()>& isDone) {
    constexpr int attempts = 6000;
    for (int i = 0; i < attempts && !isDone(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Director::getInstance()->step(0.01f);
    }
    return isDone();
}

void SimulatedUser::awaitShown(const std::string& nameOrText) {
    ASSERT_TRUE(playUntil([&] { return isShown(nameOrText); })) << nameOrText << " does not appear.";
    // This time passes even if the node was already visible at the first check.
    constexpr float secondsUntilBoxIsOpen = 0.7f;
    play(secondsUntilBoxIsOpen);
}

void SimulatedUser::awaitHidden(const std::string& nameOrText) {
    ASSERT_TRUE(playUntil([&] { return !isShown(nameOrText); })) << nameOrText << " does not disappear.";
}

void SimulatedUser::awaitStage(int expected) {
    // The result can be ignored, because the next line compares again and reports both numbers on
    // failure.
    playUntil([expected] { return stage() == expected; });
    ASSERT_EQ(stage(), expected);
}

// Looks only once, after the second has passed. A failure is recorded, but the test continues.
void SimulatedUser::expectStaysHidden(const std::string& nameOrText) {
    play(1);
    EXPECT_FALSE(isShown(nameOrText)) << nameOrText << " appears.";
}

void SimulatedUser::letScreenChange() {
    play(1);
}

void SimulatedUser::letPanelsSlideIn() {
    play(1.5f);
}

void SimulatedUser::letMessageFade() {
    play(3);
}

// --- Touching

void SimulatedUser::tap(const std::string& nameOrText) {
    // The place is looked up once, before the touch begins, so the finger does not follow a node
    // that moves.
    tap(placeOf(nameOrText));
}

// Holds the finger down for six frames and runs six more after lifting it, with replies awaited
// before each.
void SimulatedUser::tap(Vec2 place) {
    Input::touch(0, TouchPhase::Began, place);
    play(0.1f);
    Input::touch(0, TouchPhase::Ended, place);
    play(0.1f);
}

void SimulatedUser::tapAndWait(const std::string& nameOrText) {
    tapAndWait(placeOf(nameOrText));
}

void SimulatedUser::tapAndWait(Vec2 place) {
    tap(place);
    letScreenChange();
}

void SimulatedUser::tapWithoutWaiting(const std::string& nameOrText) {
    tapWithoutWaiting(placeOf(nameOrText));
}

void SimulatedUser::tapWithoutWaiting(Vec2 place) {
    finger(TouchPhase::Began, place);
    finger(TouchPhase::Ended, place);
}

// Takes four frames, one for each event. A drag from x = 0 to x = 100 passes through 50, so the
// game sees movement in two steps before `end` is sent at the target.
void SimulatedUser::drag(Vec2 from, Vec2 to, TouchPhase end) {
    finger(TouchPhase::Began, from);
    finger(TouchPhase::Moved, (from + to) * 0.5f);
    finger(TouchPhase::Moved, to);
    finger(end, to);
}

// Other functions here use finger 0, so a test needs another `id` for a second finger that touches
// at the same time.
void SimulatedUser::finger(TouchPhase phase, Vec2 place, int id) {
    Input::touch(id, phase, place);
    playFrame();
}

// `awaitShown` also gives the box time to open, so "OK" is looked up only after that.
void SimulatedUser::closeMessage(const std::string& message) {
    awaitShown(message);
    tapAndWait("OK");
}
