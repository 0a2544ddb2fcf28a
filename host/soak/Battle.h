#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Parse/Json.h"

// One battle on the real battle screen, without a window and in stepped time: somebody from `players/`
// against the computer.
//
// A third are duels with a clock, a third are fought in a challenge room.
//
// The seed decides everything: the teams, their level, the board and every draw.
class Battle {
public:
    struct Outcome {
        std::vector<std::string> ownTeam, enemyTeam;  // card ids
        std::string room;                             // "1_2_3", when it was one with a script
        bool ownWon = false;
        bool hasMetTerm = false;    // of the room
        bool isGivenUp = false;     // after an hour: two sides can heal as fast as they strike
        int rounds = 0;             // turn starts of both sides
        double seconds = 0;         // of the battle's own time
        double asked = 0;           // of these, how many the player could have acted in
        std::vector<double> waits;  // from each of his moves until the next one
        uint64_t moves = 0;         // tells two courses apart
        std::string fault;          // what went wrong; "" when all went well
    };

    static Outcome play(uint64_t seed);

    // A stage of a city instead, one of its rooms, or a duel with another player's team, fought by the
    // player whose records the game holds, with his current team.
    struct Stage {
        std::string city;
        int number = 0;
        std::string floor, room;  // "" for a stage
        Json opponent;            // as the server tells of him on the ladder; nothing in a city
        bool isCareless = false;  // else he thinks
    };
    static Outcome play(const Stage& stage, uint64_t seed);
};
