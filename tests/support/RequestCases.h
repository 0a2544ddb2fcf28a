#pragma once

#include <string>
#include <vector>

// A request that the server grants in one situation and refuses in another.
//
// Each case starts with the player `grownPlayer` and applies the changes in `situation`. The server must then
// send at least `reply`, in which null stands for a missing member. After the further changes in
// `refusedWhen`, it must refuse the same request. A case can also test only the reply or only the refusal.
//
// All texts are JSON. A name with "@" stands for a value from `RequestCases.cpp`, to which a number can be
// added: `"coin": @coins-800` means that the player has paid 800 coins. Changes are merge patches for the
// record in the database. The client uses other names for some members, and so do the replies.
struct RequestCase {
    static constexpr const char* always = "{}";  // for `refusedWhen`, if `situation` is already refused
    enum ErrorCode {
        sendsToLogin = 1,  // after a request that an unmodified game never sends
        staysOnScreen = 7
    };

    const char* rule;              // what the case tests
    const char* path;              // the kind of request
    std::string situation = "{}";  // a change to `grownPlayer`
    std::string members = "{}";    // the content of the request
    std::string reply = "";        // the expected part of the reply; "" if only the refusal is tested
    std::string refusedWhen = "";  // another change to the player; "" if only the reply is tested
    int errorCode = staysOnScreen;
};

// A merge patch that turns a new player into one of level 20 whose capital is the first city.
extern const std::string grownPlayer;
extern const std::vector<RequestCase> requestCases;

// The parts of `requestCases`.
std::vector<RequestCase> playerRequests();
std::vector<RequestCase> battleRequests();
std::vector<RequestCase> cityRequests();
std::vector<RequestCase> arenaRequests();
std::vector<RequestCase> rivalRequests();
std::vector<RequestCase> rewardRequests();
std::vector<RequestCase> chestRequests();
std::vector<RequestCase> shopRequests();
