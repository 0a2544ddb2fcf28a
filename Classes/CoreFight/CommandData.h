#pragma once

#include <queue>

// The last command of the other player in a duel, and the random numbers that came with his skills.
class CommandData {
public:
    static CommandData* getInstance();

    int cell = 0, tocell = 0;         // his swap
    bool IsFreshTable = false;        // he has rebuilt his board
    std::queue<int> skillRanQueue;    // choices
    std::queue<int> percentRanQueue;  // percent rolls
};
