#pragma once

#include <string_view>
#include <vector>

#include "rules/Turn.h"

// One member of a request. The client sends every one of them, but for the few that depend on the situation.
struct Member {
    enum Type { text, whole, flag, four, object };
    const char* name;
    Type type;
    bool isOptional = false;

    bool fits(const Json& value) const;
};

// A kind of request: where it goes, what it brings besides "uid" and "timestamp", and the rule that answers
// it.
struct Request {
    const char* path;
    std::vector<Member> members;
    void (*rule)(Turn&);
};

// Null for an unknown path.
const Request* findRequest(std::string_view path);
// Rejects a request with a missing or mistyped member.
void checkMembers(const Request& kind, const Json& request);
const std::vector<Request>& allRequests();
