#pragma once

#include <string>

#include "store/Json.h"
#include "store/Player.h"
#include "store/Store.h"
#include "store/Tables.h"
#include "store/World.h"

// One request of one player, as the rules see it.
//
// A rule checks the wish, changes `player` and fills `data`; what changed for the client is found by
// comparing the player before and after, so no rule needs to list it. A rule that refuses throws: the changed
// copies of the player and of everybody else are thrown away then.
struct Turn {
    Player& player;
    const Json& request;
    const Tables& tables;
    Store& store;
    Dice& dice;
    Seconds now = 0;
    bool acceptsTestPayment = true;
    bool isTest = false;    // its battles may be as short as they like
    bool isAlone = false;   // on his own game's server: nobody else can come
    bool isNewDay = false;  // begun by this request: its player still sees yesterday

    Json data = Json::object();
    Json update = Json::object();  // laid over the changes that are found by comparing
    bool isBattleOver = false;     // a battle's end may bring the next guide

    const std::string& text(const char* member) const { return request[member].text(); }
    int integer(const char* member) const { return request[member].integer(); }
    bool flag(const char* member) const { return request[member].flag(); }
};

struct Refusal {
    int code;
    std::string message;
};

// The wish cannot be granted; the player reads why and stays where he is.
[[noreturn]] inline void refuse(std::string why) {
    throw Refusal{7, std::move(why)};
}
// The phone's store says that he has paid, and nobody else does: the client forgets this payment. After any
// other refusal it reports it again.
[[noreturn]] inline void refusePayment(std::string why) {
    throw Refusal{8, std::move(why)};
}
// The request makes no sense; the client goes back to its login screen.
[[noreturn]] inline void reject(std::string why) {
    throw Refusal{1, std::move(why)};
}

inline void require(bool isFulfilled, const char* why) {
    if (!isFulfilled) refuse(why);
}
// "The arena opens at level 5."
inline void requireLevel(const Turn& turn, int level, const std::string& what) {
    if (turn.player.lv < level) refuse(what + " opens at level " + std::to_string(level) + ".");
}
