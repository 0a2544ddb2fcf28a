#pragma once

#include <cstdint>
#include <string>

#include "host/soak/DuelRecord.h"

// Lets two games fight duels through a real server and compares their records.
//
// Each server is used for a round of twelve duels. In every second round, all messages between the players
// are delayed.
class Referee {
public:
    Referee(std::string folder, std::string tables, uint64_t seed, int speed);

    // Prints the duels that have failed, and a summary. Returns the number of failed duels.
    int judge(int duelCount);

private:
    int judgeRound(int round, int duelCount);
    void runPlayers(const std::string& roundFolder, const std::string& server, int round,
                    int duelCount) const;
    int delayOf(int round) const;
    uint64_t seedOf(int round) const { return seed + static_cast<uint64_t>(round); }
    void countCorrections(const DuelRecord& first, const DuelRecord& second);

    const std::string folder, tables;
    const uint64_t seed;
    const int speed;
    int corrections = 0, contradictions = 0;  // sums of all duels with a good connection
};
