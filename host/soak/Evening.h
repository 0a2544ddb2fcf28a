#pragma once

#include <cstdint>
#include <string>

#include "host/players/Monkey.h"
#include "host/players/Rival.h"
#include "host/soak/Pace.h"

// An evening of a monkey at the whole game and its server, which refuses, delays and loses now and then. The
// player is killed at any moment and starts the game again: each life is a process of its own, with the data
// of the one before.
//
// What he does goes to the standard output, so that the last line before a fault tells where it is.
class Evening {
public:
    struct Options {
        std::string data;         // where game and server write
        std::string server = "";  // "ADDRESS,SOCKETS" where his rivals play; "" starts one for him alone
        uint64_t seed = 1;
        int speed = 30;
        double minutes = 30;  // of the game's time, all lives together
        int life = 0;
    };
    static constexpr int lives = 3;

    explicit Evening(const Options& wish) : options(wish), pace(options.speed) {}

    // Whether all went well. A life that is not the last one never returns.
    bool play();

private:
    bool playGame();
    bool begin();
    bool live();
    void act();
    void frame();
    void spoilLine() const;
    std::string fault();
    std::string stuck();
    std::string disagreement();

    const Options options;
    Pace pace;
    Monkey monkey;
    Rival rival;                    // at a server with others he looks for fights with them
    double seconds = 0, since = 0;  // of this life; when this screen came
    int stage = -1;
    int differing = 0;  // looks at what client and server know apart, one after the other
};
