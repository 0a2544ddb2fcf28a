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
    const char* path;
    std::function<void(RequestData*, Json data)> read;
    // The member of "data" without which the reply is invalid: an object at the login, otherwise a list of
    // cards. "enemy.team" is the member "team" of the member "enemy".
    const char* needs = nullptr;
};

const std::vector<RequestRow>& requestRows();

// Returns null if there is no such kind.
const RequestRow* requestRow(int kind);

// Checks whether the reply contains the member that its kind needs.
bool hasNeededData(const RequestRow& row, Json data);
