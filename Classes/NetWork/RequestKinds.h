#pragma once

#include <functional>
#include <vector>

#include "Forward.h"
#include "NetWork/RequestKind.h"

class RequestData;

// One kind of request: where it goes, and what its reply sets off. The reader gets the reply's "data" after
// what changed for the player has been taken over.
struct RequestRow {
    enum_Interface kind;
    const char* path;
    std::function<void(RequestData*, Json data)> read;
    // What the reply cannot do without: an object, or a list of cards. Steps into "data" are separated by
    // ".".
    const char* needs = nullptr;
};

const std::vector<RequestRow>& requestRows();

// Null for a number that no request has.
const RequestRow* requestRow(int kind);

// Whether the reply has what its kind cannot do without.
bool isWhole(const RequestRow& row, Json data);
