#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Parse/Json.h"

// Plays a battle on the game's real battle screen, without a window and as fast as possible. A simulated
// player fights against the computer. `BattleChecks` reports a battle that gets stuck or has an invalid board
// or card.
//
// All random numbers depend on the seed, so a battle can be repeated exactly.
class Battle {
public:
    struct Outcome {
        std::vector<std::string> ownTeam, enemyTeam;  // ids of the cards
        std::string room;              // number of the challenge room, such as "1_2_3"; "" if there was none
        bool hasWon = false;           // false if the battle was given up
        bool hasMetCondition = false;  // has also fulfilled the extra task of the challenge room
        // The battle was stopped after an hour. This happens if both sides heal as fast as they take damage.
        bool isGivenUp = false;
        int turns = 0;  // number of turns of both sides
        // Game time in seconds.
        double seconds = 0;
        double activeSeconds = 0;   // how long the player was able to make a move
        std::vector<double> waits;  // how long the player could only watch before each move
        uint64_t touchHash = 0;     // two battles with the same hash went exactly the same way
        std::string fault;          // "" if all checks have passed
    };

    // Random teams fight each other. One third of the seeds lead to a duel with a time limit for each turn,
    // another third to a challenge room with its script.
    static Outcome playRandom(uint64_t seed);

    // The opponent of the player whose record has been loaded into `CGameData`.
    struct Opponent {
        std::string city;
        int stage = 0;            // number of the stage in this city
        std::string floor, room;  // numbers of a challenge room and its floor; "" for a stage
        Json player;              // another player, in the format of a ladder reply; null for a stage or room
    };
    enum class Style { Ordinary, Careless };  // see `OrdinaryPlayer` and `CarelessPlayer`
    static Outcome play(const Opponent& opponent, Style style, uint64_t seed);
};
