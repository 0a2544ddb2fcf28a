#pragma once

#include <vector>

// A request that the server grants in one situation and may refuse in another. All texts are JSON.
struct RequestCase {
    static constexpr const char* always = "{}";  // for `refusedWhen`: refused without a further change
    enum ErrorCode {
        sendsToLogin = 1,  // after a request that an unmodified game never sends
        staysOnScreen = 7
    };

    const char* rule;              // what the case tests
    const char* path;              // the kind of request
    const char* situation = "{}";  // a change to `grownPlayer` (a merge patch); "@me" stands for the uid
    const char* members = "{}";    // the content of the request
    const char* reply = "";        // the expected part of the reply; "" if only the refusal is tested
    const char* refusedWhen = "";  // another change to the player, after which the same request is refused
    int errorCode = staysOnScreen;
};

// A merge patch that turns a new player into one of level 20 whose capital is the first city.
extern const char* const grownPlayer;
extern const std::vector<RequestCase> requestCases;

// The parts of `requestCases`.
const std::vector<RequestCase>& playerRequests();
const std::vector<RequestCase>& cityRequests();
const std::vector<RequestCase>& arenaRequests();
const std::vector<RequestCase>& rivalRequests();
const std::vector<RequestCase>& rewardRequests();
