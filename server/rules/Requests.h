#pragma once

#include <string_view>
#include <vector>

#include "rules/Turn.h"

// A member of a request.
struct Member {
    enum Type { text, integer, flag, team, object };  // a team is a list of four card ids
    const char* name;
    Type type;
    bool isOptional = false;

    bool fits(const Json& value) const;
};

// A kind of request: its path, its members besides "uid" and "timestamp", and the rule that handles it.
struct Request {
    const char* path;
    std::vector<Member> members;
    void (*rule)(Turn&);
};

// Returns null if the path is unknown.
const Request* findRequest(std::string_view path);
// Rejects a request if a member is missing or has the wrong type.
void checkMembers(const Request& kind, const Json& request);
const std::vector<Request>& allRequests();
