#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Lets two games fight duels through a real server and compares what they have written down. A server, two
// players and twelve duels are one round; every second round has a slow line.
class Referee {
public:
    Referee(std::string folder, std::string tables, uint64_t seed, int speed);

    // How many duels went wrong; each is told on the standard output.
    int judge(int duels);

private:
    using Lines = std::vector<std::string>;
    struct Account {  // of one duel, by one of the two
        Lines lines;
        int corrections = 0, contradictions = 0;
    };

    int judgeRound(int number, int duels);
    static std::vector<Account> readDuels(const std::string& file);
    std::string compare(const Account& one, const Account& other);
    static std::string fault(const Lines& one, const Lines& other);

    std::string folder, tables;
    uint64_t seed;
    int speed;
    int corrections = 0, contradictions = 0;  // where the line was good
};
