#pragma once

#include <chrono>
#include <fstream>
#include <istream>
#include <string>

#include "engine/base/Clock.h"
#include "host/Finger.h"
#include "host/drive/Camera.h"
#include "host/players/Fighter.h"

// Plays by a script: one command a line. Time moves only by commands; it stands still while requests are
// under way, and keeps to the real one while a socket is open.
class Driver {
public:
    // `speed`: how many times as fast as the real time the game's runs, at most.
    Driver(bool pictures, int speed);
    ~Driver();

    // False at the first line that fails; the reason goes to the error output.
    bool run(std::istream& script);

private:
    using Words = std::istringstream;
    struct Command;
    static const Command commands[];

    void frames(int count);
    void frame();

    // Two numbers, or the middle of a visible node.
    std::string findPlace(Words&, engine::Vec2& place);

    // From the first frame on, whatever has to be unpacked and fetched. False when the title does not come.
    bool reachTitle();

    // Each reads its words and tells what went wrong; "" when nothing did.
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

    // The time of day, with what the game has slept through.
    struct Later : engine::Clock {
        int64_t microseconds() override { return engine::Clock::microseconds() + slept; }
        int64_t slept = 0;
    } clock;

    Camera camera;
    std::chrono::microseconds beat;  // real time of a frame
    Finger finger{[this] { frame(); }};
    std::ofstream logFile;
    Fighter fighter;
};
