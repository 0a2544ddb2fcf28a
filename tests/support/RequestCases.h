#pragma once

#include <vector>

// A request that the server grants in one situation and may refuse in another. All texts are JSON.
struct RequestCase {
    const char* path;
    const char* situation;         // a merge patch for `grownPlayer`; "@me" stands for the uid
    const char* members;           // the content of the request
    const char* reply;             // the expected part of the reply; "" if only the refusal is tested
    const char* refusedWhen = "";  // another patch, after which the same request is refused
    int errorCode = 7;
};

// A patch for a player of level 20 whose capital is the first city.
extern const char* const grownPlayer;
extern const std::vector<RequestCase> requestCases;
