#pragma once

#include <queue>

// The last command from the opponent's device in a duel, and the random numbers of their skills. In the
// player's own turn, the queue collects the numbers to send.
class CommandData {
public:
    static CommandData* getInstance();

    int cell = 0, tocell = 0;         // the opponent's swap
    bool IsFreshTable = false;        // the opponent's board had no move and was shuffled
    std::queue<int> skillRanQueue;    // choices of skills
    std::queue<int> percentRanQueue;  // percentages, for surges
};
