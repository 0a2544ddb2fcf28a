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
    // The path to the member of "data" without which the reply is invalid: the player at the login, and the
    // enemy's cards at the start of a battle.
    std::vector<const char*> needs{};
};

const std::vector<RequestRow>& requestRows();

// Returns null if there is no such kind.
const RequestRow* requestRow(int kind);

// Checks whether the reply contains the member that its kind needs.
bool hasNeededData(const RequestRow& row, Json data);
