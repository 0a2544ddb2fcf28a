#pragma once

#include <optional>
#include <string>

#include "engine/base/Geometry.h"
#include "host/players/CarelessPlayer.h"

namespace engine {
class Node;
}

// A player who touches whatever he sees, anywhere, at any speed, with one to three fingers. He drags, goes
// back, writes into text fields and takes calls. In a battle he fights, and a guide he follows now and then:
// else he would see little of the game.
class Monkey {
public:
    void act(float seconds);  // has let so much time pass
    // What he did last, for whoever looks for a fault.
    const std::string& lastDeed() const { return deed; }
    // Something went wrong with the server, and he has to say how to go on.
    static bool isAsked();

private:
    bool isBored() const;  // and looks for the way back
    void touchAnything();
    void goBack();
    void followGuide();
    void write();
    void takeCall();
    void moveFinger(int finger);
    void tap(engine::Vec2 place);

    CarelessPlayer fighter;
    float rest = 0, onScreen = 0;
    int screen = -1;
    std::optional<engine::Vec2> again;  // where he taps a second time
    engine::Vec2 fingers[3];
    bool isDown[3] = {};
    std::string deed;
};
