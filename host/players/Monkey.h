#pragma once

#include <optional>
#include <string>

#include "engine/base/Geometry.h"
#include "host/players/CarelessPlayer.h"

// A simulated player for monkey tests: touches anything on any screen with up to three fingers, quickly or
// slowly. It also drags, goes back, types into text fields and receives phone calls.
//
// To see more of the game, it plays battles like `CarelessPlayer` and sometimes follows the guides.
class Monkey {
public:
    void act(float seconds);  // call once per frame with the time since the last call
    const std::string& getLastAction() const { return lastAction; }  // for the test's log
    // A message about a problem with the server is open, and the player has to choose how to continue.
    static bool isErrorShown();

private:
    void chooseAction(bool isGuided);
    // True if the same screen has been open for a long time. The player then tries harder to leave.
    bool isStuck() const;
    void touchAnything();
    void goBack();
    void followGuide();
    void typeText();
    void receiveCall();
    void moveFinger(int index);
    void tap(engine::Vec2 position, const std::string& name = "");

    CarelessPlayer fighter;
    float secondsToNextAction = 0, secondsOnScreen = 0;
    int screen = -1;
    std::optional<engine::Vec2> secondTap;  // if set, the next action is another tap at this position
    struct {
        engine::Vec2 position;  // the last position of the finger
        bool isDown = false;    // touches the screen
    } fingers[3];
    std::string lastAction;
};
