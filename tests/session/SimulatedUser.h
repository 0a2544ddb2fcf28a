#pragma once

#include <functional>
#include <string>

#include "Numbers.h"
#include "engine/scene/Touch.h"

// Looks at the game's screen, touches it and waits, as a person would.
//
// Usually, a test waits in game time, which `play` and most other functions let pass. The game's clock stops
// while a request waits for its reply, so the result does not depend on the speed of the server. There are
// two exceptions: `playWithoutReplies` does not stop the clock, and `playInRealTimeUntil` waits in real time,
// because the messages of chats and duels are not replies to requests.
class SimulatedUser {
public:
    // --- Looking
    static engine::Node* shown(
        const std::string& nameOrText);  // null if no visible node has this name or text
    static bool isShown(const std::string& nameOrText) { return shown(nameOrText); }
    static std::string textIn(const std::string& name);  // "" if there is no visible node with this name
    static engine::Vec2 placeOf(
        const std::string& nameOrText);  // its centre; the test ends if it is not visible
    static int stage();                  // the number of the current screen (`Stage`)

    // --- Waiting
    static void settle();  // until all requests have their replies; no game time passes
    static void play(float seconds);
    static void playFrame();  // 1/60 s
    static void playWithoutReplies(float seconds);
    static bool playUntil(const std::function<bool()>& isDone);  // for a minute at most; true if it is done
    static bool playInRealTimeUntil(const std::function<bool()>& isDone);  // the same in real time
    static void awaitShown(const std::string& nameOrText);  // and until its animation has ended
    static void awaitStage(int stage);
    static void letMessageFade();  // until a short message no longer covers the buttons

    // --- Touching
    static void tap(const std::string& nameOrText);
    static void tap(engine::Vec2 place);
    // Also waits for a second: until the next screen is open, a box has opened or closed, or a message is
    // visible.
    static void tapAndWait(const std::string& nameOrText);
    static void tapAndWait(engine::Vec2 place);
    // A tap that takes only two frames and does not wait for replies.
    static void tapWithoutWaiting(const std::string& nameOrText);
    static void tapWithoutWaiting(engine::Vec2 place);
    static void drag(engine::Vec2 from, engine::Vec2 to, engine::TouchPhase end = engine::TouchPhase::Ended);
    static void finger(engine::TouchPhase phase, engine::Vec2 place, int id = 0);  // takes one frame

    // --- Answering messages
    static void closeMessage(const std::string& message);  // expects this message and taps "OK"
    static void closeRefusal();                            // the message about a `refusal`
    static void sendAgain();      // expects the message about a lost connection and taps "OK"
    static void cancelRequest();  // taps "Cancel" there, which leads to the login screen
};
