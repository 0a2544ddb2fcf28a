#pragma once

#include <string>

#include "store/Clock.h"
#include "store/Dice.h"
#include "store/Json.h"
#include "store/Player.h"
#include "store/Store.h"
#include "store/Tables.h"

// The request that is being handled, and everything that its rule needs.
//
// A rule checks the request, changes `player` and fills `data`. It does not have to list its changes, because
// the server compares the player before and after. If a rule refuses the request, even after some changes, it
// throws a Refusal, and all changes are discarded.
struct Turn {
    Player& player;
    const Json& request;
    const Tables& tables;
    Store& store;
    Dice& dice;
    Seconds now = 0;
    bool acceptsTestPayment = true;
    bool isTest = false;     // then even very short battles can be won
    bool isPrivate = false;  // a game has started this server for itself, so nobody else can join
    bool isNewDay = false;   // the client still shows yesterday's tasks

    Json data = Json::object();
    Json update = Json::object();  // overrides the changes that are found by comparing
    bool isBattleOver = false;     // then the reply contains the next guide

    const std::string& text(const char* member) const { return request[member].text(); }
    int integer(const char* member) const { return request[member].integer(); }
    bool flag(const char* member) const { return request[member].flag(); }
};

struct Refusal {
    enum { backToLogin = 1, stayOnScreen = 7, deletePayment = 8 };  // codes that tell the client what to do
    int code;
    std::string message;
};

// Refuses a request that the player may not make now. The client shows the message and stays on its screen.
[[noreturn]] inline void refuse(std::string why) {
    throw Refusal{Refusal::stayOnScreen, std::move(why)};
}
// Refuses a payment that only the client's app store has confirmed. The client then deletes the payment.
// After any other error, it would report the payment again.
[[noreturn]] inline void refusePayment(std::string why) {
    throw Refusal{Refusal::deletePayment, std::move(why)};
}
// Refuses a request that the client should never send. The client shows the message and goes back to its
// login screen, which makes it read the whole player again.
[[noreturn]] inline void sendToLogin(std::string why) {
    throw Refusal{Refusal::backToLogin, std::move(why)};
}

// Refuses the request unless a condition is true.
inline void require(bool isFulfilled, const char* why) {
    if (!isFulfilled) refuse(why);
}
// Refuses the request with a message such as "The arena opens at level 5."
inline void requireLevel(const Turn& turn, int level, const std::string& what) {
    if (turn.player.lv < level) refuse(what + " opens at level " + std::to_string(level) + ".");
}
