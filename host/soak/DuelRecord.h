#pragma once

#include <string>
#include <vector>

// In a duel, each player's game writes down what has happened, one event per line. `Duelist` writes this
// record, and `Referee` compares the records of both players, which must be the same. For example:
//
//     duel 3
//     move 1 0126... drawn 2 0 1 ...
//     cards after 1 7_card 12/0/30/5/100 ...
//     reports: 0 corrections, 0 contradictions
//     won by the first
//     counted for the first
//
// After each swap, a line contains all gems of the board and how many gems of each colour the game has drawn.
// At the start of each turn, another line contains the cards of both teams. If something goes wrong, the last
// line is an error message.
namespace duelrecord {

constexpr const char* heading = "duel ";
constexpr const char* winner = "won by ";              // according to the game
constexpr const char* countedWinner = "counted for ";  // according to the server

// During a duel, each game reports the values of its cards to the other game, which corrects small
// differences and counts large ones as contradictions. This line contains both numbers.
constexpr const char* reportsFormat = "reports: %d corrections, %d contradictions";

// Printed before the connection is disturbed on purpose. After this line, the two games may differ.
constexpr const char* badConnection = "the connection is bad";
constexpr const char* lostConnection = "the connection has been lost";

}  // namespace duelrecord

// The record of one duel from one player's game.
struct DuelRecord {
    std::vector<std::string> events;  // the heading, moves, cards and disturbances
    std::string winner;               // according to the game
    // The winner according to the server; "" if the duel has not ended properly.
    std::string winnerOnServer;
    std::string lastLine;  // the reason if the duel has not ended properly
    int corrections = 0, contradictions = 0;

    // Returns the records of all duels in a file.
    static std::vector<DuelRecord> readAll(const std::string& file);
    bool contains(const std::string& event) const;
};

// Compares the records of both players. Returns "" if they agree with each other and with the server.
std::string findFault(const DuelRecord& first, const DuelRecord& second);
