#pragma once

#include <cstdint>
#include <string>

#include "host/players/Monkey.h"
#include "host/players/Rival.h"
#include "host/soak/Pace.h"

// A monkey test of the whole game and its server. A simulated player touches anything for an evening, while
// the server refuses, delays and loses some of the requests.
//
// An evening consists of several runs of the game. Each run is a process of its own, which continues with the
// data of the previous one. All runs except the last one end at a random moment, as if the phone had killed
// the game.
//
// Everything that the player does is printed, so the last lines before a failure show how to reproduce it.
class Evening {
public:
    static constexpr int runCount = 3;
    static constexpr bool isLastRun(int run) { return run == runCount - 1; }

    struct Options {
        std::string data = "";  // the folder that the game and its server write to
        // The addresses "HTTP,SOCKETS" of the server that all rivals share. If empty, a new server is
        // started.
        std::string server = "";
        uint64_t seed = 1;
        int speed = 30;
        double minutes = 30;  // how long the simulated evening lasts, in game time
        int run = 0;          // index of this run

        // Returns the arguments with which `pelmix-soak` plays this run.
        std::string commandLine() const;
    };

    explicit Evening(const Options& options) : options(options), pace(options.speed) {}

    // Plays one run. Returns false if something has failed. Otherwise, the last run returns true, and every
    // other run kills the process.
    bool play();
    // Returns whether a run was successful. `status` is the result of `std::system`.
    static bool hasSucceeded(int run, int status);

private:
    bool hasRivals() const { return !options.server.empty(); }
    double chooseRunSeconds() const;

    // These throw a `Failure`.
    void playGame();
    void preparePlayer() const;
    void playUntilEnd();
    void checkScreen();      // fails if no tap leads away from this screen
    void checkBelongings();  // fails if game and server disagree for too long

    void act();
    void recordAction();
    void runFrame();
    static void disturbNextRequest();

    const Options options;
    Pace pace;
    Monkey monkey;
    Rival rival;         // acts only if there are other players on the server
    double seconds = 0;  // game time since the start of this run
    std::string lastAction;
    struct {
        int number = -1;
        double openedAt = 0;
    } screen;               // at the last check
    int disagreements = 0;  // how many checks in a row have found a disagreement
};
