#pragma once

#include <gtest/gtest.h>

#include <initializer_list>

#include "Duelist.h"

// The server's names for the reasons that end a fight.
namespace endReason {

constexpr const char* normal = "normal";
constexpr const char* lastRound = "reach_max_round";
constexpr const char* gaveUp = "cancel-fighting";  // also for cheating, because the client has no text for it
constexpr const char* lostConnection = "network-error: msg is None";
constexpr const char* tookTooLong = "Too long time no-msg-in-or-out";

}  // namespace endReason

// Without any valid command, a fight ends after 90 seconds.
constexpr int secondsUntilStuck = 96;

// A duel that has just started. Each test causes its end and checks whom the server declares the winner.
class FightFixture : public testing::Test {
protected:
    // Lets time pass while only the players in `online` are connected and send heartbeats.
    void pass(int seconds, std::initializer_list<Duelist*> online);

    void expectWinner(const Duelist& winner, const char* reason);
    // Lets `first` give up, which only ends the fight if it is still running.
    void expectThatFightGoesOn();

    DuelServer server;
    Duelist tansy{server, "Tansy"}, cobb{server, "Cobb"};
    TurnOrder players = beginDuel(tansy, cobb);
    Duelist &first = players.first, &second = players.second;
};
