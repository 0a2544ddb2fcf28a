#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Lets two games fight duels through a real server and compares their records (see `DuelRecord.h`).
//
// Each server is used for a round of twelve duels. In every second round, all messages between the players
// are delayed.
class Referee {
public:
    Referee(std::string folder, std::string tables, uint64_t seed, int speed);

    // Prints the duels that have failed, and a summary. Returns the number of failed duels.
    int judge(int duels);

private:
    // The record of a duel from one player's game.
    struct Record {
        std::vector<std::string> events;  // moves, cards and injected faults
        std::string winner;               // according to the game
        // The winner in the server's record of this player; "" if the duel has not ended properly.
        std::string winnerOnServer;
        std::string lastLine;  // if the duel has not ended properly, this says why
        int corrections = 0, contradictions = 0;

        bool contains(const std::string& event) const;
        bool isDisturbedAt(size_t event) const;
    };

    int judgeRound(int round, int duels);
    void fightDuels(const std::string& roundFolder, const std::string& server, int round, int duels) const;
    int delayOf(int round) const;
    uint64_t seedOf(int round) const { return seed + static_cast<uint64_t>(round); }
    static std::vector<Record> readRecords(const std::string& file);
    std::string judgeDuel(const std::vector<Record>& first, const std::vector<Record>& second, size_t duel);
    void countCorrections(const Record& first, const Record& second);
    static std::string findFault(const Record& first, const Record& second);
    static std::string findDifference(const Record& first, const Record& second);

    std::string folder, tables;
    uint64_t seed;
    int speed;
    int corrections = 0, contradictions = 0;  // sums of all duels with a good connection
};
