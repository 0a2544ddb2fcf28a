#pragma once

#include <functional>
#include <vector>

#include "Forward.h"
#include "NetWork/RequestKind.h"

class RequestData;

// A kind of request, with its path and the function that reads the "data" of its reply. By the time that
// function is called, the changes of the player's data have already been applied.
struct RequestRow {
    enum_Interface kind;
    const char* path;  // may be replaced when the request is sent
    std::function<void(RequestData*, Json data)> read;
    // Checks whether the reply contains everything that the game needs to continue. If not, the player has to
    // log in again. This function is null if the game can continue after any reply.
    std::function<bool(Json data)> isComplete{};
};

const std::vector<RequestRow>& requestRows();

// Returns null if there is no such kind.
const RequestRow* requestRow(int kind);
