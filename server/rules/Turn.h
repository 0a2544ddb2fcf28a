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
    bool isTest = false;     // on a test server, even very short battles can be won
    bool isPrivate = false;  // a game has started this server for itself, so nobody else can join
    bool isNewDay = false;   // the client still shows yesterday's tasks

    Json data = Json::object();
    // Additional changes for the reply. They override the changes that the server finds by itself.
    Json update = Json::object();
    bool isBattleOver = false;  // the reply has to contain the next guides

    const std::string& text(const char* member) const { return request[member].text(); }
    int integer(const char* member) const { return request[member].integer(); }
    bool flag(const char* member) const { return request[member].flag(); }
};

// Thrown if a request is not allowed at the moment. The client shows the message and stays on its screen.
struct Refusal {
    enum Code { backToLogin = 1, stayOnScreen = 7, deletePayment = 8 };  // tell the client what to do
    Code code;
    std::string message;

    explicit Refusal(std::string why, Code code = stayOnScreen) : code(code), message(std::move(why)) {}
};
// Thrown for a request that the client should never send. The client shows the message and goes back to its
// login screen, which makes it read the whole player again.
struct ImpossibleRequest : Refusal {
    explicit ImpossibleRequest(std::string why) : Refusal(std::move(why), backToLogin) {}
};
// Thrown for a payment that only the client's app store has confirmed. The client then deletes the payment.
// After any other error, it would report the payment again.
struct UnconfirmedPayment : Refusal {
    explicit UnconfirmedPayment(std::string why) : Refusal(std::move(why), deletePayment) {}
};

// Throws a Refusal unless a condition is true.
inline void require(bool isFulfilled, const char* why) {
    if (!isFulfilled) throw Refusal(why);
}
// Throws an ImpossibleRequest unless a condition is true.
inline void requirePossible(bool isPossible, const char* why) {
    if (!isPossible) throw ImpossibleRequest(why);
}
// Throws a Refusal with a message such as "The arena opens at level 5."
inline void requireLevel(const Turn& turn, int level, const std::string& what) {
    if (turn.player.lv < level) throw Refusal(what + " opens at level " + std::to_string(level) + ".");
}
