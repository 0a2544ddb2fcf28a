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
    // Returns false if the reply lacks something that the game needs to continue. The player then has to log
    // in again. Null if any reply will do.
    std::function<bool(Json data)> isComplete{};
};

const std::vector<RequestRow>& requestRows();

// Returns null if there is no such kind.
const RequestRow* requestRow(int kind);
