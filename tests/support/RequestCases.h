#pragma once

#include <vector>

// One kind of request, once granted and once refused. All texts are JSON.
struct RequestCase {
    const char* path;
    const char* situation;         // a merge patch over the grown player; "@me" is his uid
    const char* members;           // of the request
    const char* reply;             // part of what comes back
    const char* refusedWhen = "";  // a patch over the situation in which the same wish is refused
    int errorCode = 7;
};

// A player who has seen everything: level 20, the first city conquered and made his capital.
extern const char* const grownPlayer;
extern const std::vector<RequestCase> requestCases;
