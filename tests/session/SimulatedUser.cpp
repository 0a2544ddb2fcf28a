// The eyes and fingers of the session tests: finds texts and buttons, touches them, and lets time pass.
#include "SimulatedUser.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "LayoutNames.h"
#include "SceneManager.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "host/Finger.h"
#include "host/Headless.h"
#include "host/NodeTree.h"

// Drives the game from outside by stepping its director frame by frame and feeding touches into
// its input. Names and texts are looked up in the running scene at each call, and a touch goes to
// the middle of the node found. `play` is the base of nearly all waiting: it settles the open
// requests before each frame, so replies arrive at the same game time on a fast and on a slow
// server. The functions that wait for a condition call `play` in small steps and check in between.
constexpr int framesPerSecond = 60;

Node* SimulatedUser::shown(const std::string& nameOrText) {
    return findShown(Director::getInstance()->getRunningScene(), nameOrText);
}

std::string SimulatedUser::textIn(const std::string& name) {
    Node* node = shown(name);
    return node ? textOf(node) : "";
}

Vec2 SimulatedUser::placeOf(const std::string& nameOrText) {
    const Node* node = shown(nameOrText);
    // Ends the test before `middleOf` would get a null pointer.
    require(node, nameOrText + " is not visible.");
    return middleOf(node);
}

// In the session tests, a failed ASSERT throws an exception (see `FailedAssertEndsTest` in SessionTest.cpp).
// So the caller does not continue if the condition is false.
void SimulatedUser::require(bool condition, const std::string& problem) {
    ASSERT_TRUE(condition) << problem;
}

int SimulatedUser::stage() {
    return SceneManager::getInctanse()->m_curStage;
}

void SimulatedUser::settle() {
    Headless::settle();
}

void SimulatedUser::play(float seconds) {
    // The fraction of a frame is cut off: 0.1 s gives 6 frames, but 0.01 s gives none.
    for (int frames = static_cast<int>(seconds * framesPerSecond); frames > 0; --frames) {
        settle();
        playFrame();
    }
}

void SimulatedUser::playFrame() {
    Director::getInstance()->step(1.f / framesPerSecond);
}

void SimulatedUser::playWithoutReplies(float seconds) {
    for (int frames = static_cast<int>(seconds * framesPerSecond); frames > 0; --frames) playFrame();
}

bool SimulatedUser::playUntil(const std::function<bool()>& isDone) {
    constexpr int attempts = 600;
    // The condition is checked before any time passes, so nothing is played if it already holds.
    // 600 steps of 0.1 s make up the minute. The condition may tap, and the time of its taps comes
    // on top.
    for (int i = 0; i < attempts && !isDone(); ++i) play(0.1f);
    return isDone();
}

bool SimulatedUser::playInRealTimeUntil(const std::function<bool()>& isDone) {
    constexpr int attempts = 6000;
    for (int i = 0; i < attempts && !isDone(); ++i) {
        // Sleeps as long as the step below, so that game time and real time advance at about the
        // same rate. 6000 steps of 10 ms make a minute.
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Director::getInstance()->step(0.01f);
    }
    return isDone();
}

void SimulatedUser::awaitShown(const std::string& nameOrText) {
    ASSERT_TRUE(playUntil([&] { return isShown(nameOrText); })) << nameOrText << " does not appear.";
    // A box is found as soon as it is visible, but a tap during its opening could miss a button
    // that still moves.
    constexpr float secondsUntilBoxIsOpen = 0.7f;
    play(secondsUntilBoxIsOpen);
}

void SimulatedUser::awaitHidden(const std::string& nameOrText) {
    ASSERT_TRUE(playUntil([&] { return !isShown(nameOrText); })) << nameOrText << " does not disappear.";
}

void SimulatedUser::awaitStage(int expected) {
    playUntil([expected] { return stage() == expected; });
    ASSERT_EQ(stage(), expected);
}

void SimulatedUser::expectStaysHidden(const std::string& nameOrText) {
    play(1);
    EXPECT_FALSE(isShown(nameOrText)) << nameOrText << " appears.";
}

void SimulatedUser::letPanelsSlideIn() {
    play(1.5f);
}

void SimulatedUser::letMessageFade() {
    play(3);
}

void SimulatedUser::tap(const std::string& nameOrText) {
    tap(placeOf(nameOrText));
}

void SimulatedUser::tap(Vec2 place) {
    Input::touch(0, TouchPhase::Began, place);
    // Frames have to pass between the two phases, so that the game sees the finger down before it
    // is lifted.
    play(0.1f);
    Input::touch(0, TouchPhase::Ended, place);
    play(0.1f);
}

void SimulatedUser::tapAndWait(const std::string& nameOrText) {
    tap(nameOrText);
    play(1);
}

void SimulatedUser::tapAndWait(Vec2 place) {
    tap(place);
    play(1);
}

void SimulatedUser::tapWithoutWaiting(const std::string& nameOrText) {
    tapWithoutWaiting(placeOf(nameOrText));
}

void SimulatedUser::tapWithoutWaiting(Vec2 place) {
    finger(TouchPhase::Began, place);
    finger(TouchPhase::Ended, place);
}

void SimulatedUser::drag(Vec2 from, Vec2 to, TouchPhase end) {
    finger(TouchPhase::Began, from);
    // Passes through the middle, so that the game sees a movement and not just a jump to the end.
    finger(TouchPhase::Moved, (from + to) * 0.5f);
    finger(TouchPhase::Moved, to);
    finger(end, to);
}

void SimulatedUser::finger(TouchPhase phase, Vec2 place, int id) {
    Input::touch(id, phase, place);
    playFrame();
}

void SimulatedUser::closeMessage(const std::string& message) {
    awaitShown(message);
    tapAndWait("OK");
}

void SimulatedUser::closeRefusal() {
    closeMessage("Not now.");
}

void SimulatedUser::sendAgain() {
    awaitShown(connectionLost);
    tapAndWait(okButton);
}

void SimulatedUser::cancelRequest() {
    awaitShown(connectionLost);
    tapAndWait(cancelButton);
    ASSERT_EQ(stage(), Stage::Login);
}
