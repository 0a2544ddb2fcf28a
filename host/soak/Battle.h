#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Parse/Json.h"

// Plays a battle on the game's real battle screen, without a window and as fast as possible. A simulated
// player fights against the computer. Meanwhile, it checks that the battle does not get stuck and that its
// board and cards stay valid.
//
// All random numbers depend on the seed, so a battle can be repeated exactly.
class Battle {
public:
    struct Outcome {
        std::vector<std::string> ownTeam, enemyTeam;  // ids of the cards
        std::string room;                             // the challenge room, for example "1_2_3"; else ""
        bool hasWon = false;
        bool hasMetCondition = false;  // of the challenge room: an extra task besides winning
        bool isGivenUp = false;        // after an hour, because both sides healed as much as they lost
        int turns = 0;                 // of both sides
        // Game time:
        double seconds = 0;
        double activeSeconds = 0;   // in which the player could make a move
        std::vector<double> waits;  // the seconds between two moves in which the player could only watch
        uint64_t touchHash = 0;     // the same if two battles had the same course
        std::string fault;          // "" if all checks have passed
    };

    // Random teams fight each other. One third of the seeds lead to a duel with a time limit for each turn,
    // another third to a challenge room with its script.
    static Outcome playRandom(uint64_t seed);

    // The opponent of the player whose record has been loaded into `CGameData`.
    struct Opponent {
        std::string city;
        int stage = 0;            // of the city
        std::string floor, room;  // of a challenge room in the city; "" for a stage
        Json player;              // another player, as described by a reply of the ladder; else null
    };
    enum class Style { Ordinary, Careless };  // see `OrdinaryPlayer` and `CarelessPlayer`
    static Outcome play(const Opponent& opponent, Style style, uint64_t seed);
};
