#pragma once

#include <functional>
#include <string>

#include "Numbers.h"
#include "engine/scene/Touch.h"

// Looks at the game's screen, touches it and waits, as a person would.
//
// Each function runs the frames that it needs, and no time passes between two calls. The game's clock stops
// while a request waits for its reply, so tests do not depend on the speed of the server. All functions wait
// for replies, except for short touches and `playWithoutReplies`. `playInRealTimeUntil` waits for the
// messages of chats and duels, which are not replies to requests.
//
// In programs that use this class, a failed ASSERT throws, so it ends the whole test even if it is in a
// helper function.
class SimulatedUser {
public:
    // --- Looking
    // Null if no visible node has this name or text.
    static engine::Node* shown(const std::string& nameOrText);
    static bool isShown(const std::string& nameOrText) { return shown(nameOrText); }
    static std::string textIn(const std::string& name);  // "" if there is no visible node with this name
    // Returns the centre of a node. If the node is not visible, the test fails and ends.
    static engine::Vec2 placeOf(const std::string& nameOrText);
    static int stage();  // the number of the current screen (`Stage`)

    // --- Waiting
    static void settle();  // until all requests have their replies; no game time passes
    static constexpr int usualFramesPerSecond = 60;
    static void play(double seconds, int framesPerSecond = usualFramesPerSecond);
    static void playWithoutReplies(double seconds, int framesPerSecond = usualFramesPerSecond);
    static void playFrame();  // 1/60 s
    // Return false if the condition is still false after a minute.
    static bool playUntil(const std::function<bool()>& isDone);
    static bool playInRealTimeUntil(const std::function<bool()>& isDone);
    static void awaitShown(const std::string& nameOrText);  // and until it has opened, if it is a box
    static void awaitHidden(const std::string& nameOrText);
    static void awaitStage(int stage);
    static void expectStaysHidden(const std::string& nameOrText);  // for another second
    static void letScreenChange();   // until a box or a screen has opened or closed
    static void letPanelsSlideIn();  // until the panels of a new screen have reached their places
    static void letMessageFade();    // until a short message no longer covers the buttons

    // --- Touching
    static void tap(const std::string& nameOrText);
    static void tap(engine::Vec2 place);
    static void tapAndWait(const std::string& nameOrText);  // also calls `letScreenChange`
    static void tapAndWait(engine::Vec2 place);
    // Taps within two frames and does not wait for replies, so the next tap comes before the game has
    // reacted.
    static void tapWithoutWaiting(const std::string& nameOrText);
    static void tapWithoutWaiting(engine::Vec2 place);
    static void drag(engine::Vec2 from, engine::Vec2 to, engine::TouchPhase end = engine::TouchPhase::Ended);
    static void finger(engine::TouchPhase phase, engine::Vec2 place, int id = 0);  // takes one frame

    static void closeMessage(const std::string& message);  // waits until it is shown, then taps "OK"

protected:
    // If the condition is false, the test fails and ends. Unlike ASSERT_TRUE, this also works in functions
    // that return a value.
    static void require(bool condition, const std::string& problem);
};
