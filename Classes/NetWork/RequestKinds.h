#pragma once

#include <functional>
#include <vector>

#include "Forward.h"
#include "NetWork/RequestKind.h"

class RequestData;

// A kind of request, with its path and the function that reads the "data" of its reply. Before that function
// is called, the changes of the player's data have been applied.
struct RequestRow {
    enum_Interface kind;
    const char* path;  // may be replaced when the request is sent
    std::function<void(RequestData*, Json data)> read;
    // Checks whether a reply contains everything without which the game cannot continue. Null if all replies
    // are fine.
    std::function<bool(Json data)> isComplete{};
};

const std::vector<RequestRow>& requestRows();

// Returns null if there is no such kind.
const RequestRow* requestRow(int kind);
