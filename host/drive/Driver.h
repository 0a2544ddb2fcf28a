#pragma once

#include <chrono>
#include <fstream>
#include <istream>
#include <string>

#include "engine/base/Clock.h"
#include "host/Finger.h"
#include "host/drive/Camera.h"
#include "host/players/Fighter.h"

// Plays the game from a script with one command per line. `host/README.md` explains the commands.
//
// Game time only passes while a command runs, and it stops while the server answers a request. While a chat
// or duel connection is open, the game runs in real time, because the other side does as well.
class Driver {
public:
    // `speed` is the game's speed during chats and duels, as a multiple of real time.
    Driver(bool savesPictures, int speed);
    ~Driver();

    // Stops at the first command that fails, writes the reason to the standard error stream and returns
    // false.
    bool run(std::istream& script);

private:
    using Words = std::istringstream;  // the arguments of a command
    struct Command;
    static const Command commands[];

    void runFrame();
    void runFrames(int count);

    // Runs frames until the game has unpacked and downloaded its files. Returns false if that takes too long.
    bool finishUpdate();

    // Reads a position, which is given as two numbers or as the name or text of a visible node. Like the
    // commands, this returns "", or the reason if it has failed.
    std::string readPosition(Words&, engine::Vec2& position);

    std::string login(Words&);
    std::string stage(Words&);
    std::string step(Words&);
    std::string tap(Words&);
    std::string press(Words&);
    std::string lift(Words&);
    std::string cancel(Words&);
    std::string away(Words&);
    std::string move(Words&);
    std::string drag(Words&);
    std::string key(Words&);
    std::string text(Words&);
    std::string shot(Words&);
    std::string film(Words&);
    std::string tree(Words&);
    std::string expect(Words&);
    std::string until(Words&);
    std::string log(Words&);
    std::string play(Words&);
    std::string learn(Words&);
    std::string layout(Words&);
    std::string effect(Words&);
    std::string gems(Words&);

    // The real clock, set forward by the time that the game has spent in the background.
    struct AdjustedClock : engine::Clock {
        int64_t microseconds() override { return engine::Clock::microseconds() + skipped; }
        int64_t skipped = 0;
    } clock;

    Camera camera;
    std::chrono::microseconds frameTime;  // the minimum real time between two frames
    Finger finger{[this] { runFrame(); }};
    std::ofstream logFile;
    Fighter fighter;
};
