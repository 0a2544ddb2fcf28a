#pragma once

#include <string_view>
#include <vector>

#include "rules/Turn.h"

// A member of a request.
struct Member {
    enum Type { text, integer, boolean, team, object };  // a team is a list of card ids, one for each slot
    const char* name;
    Type type;
    bool isOptional = false;

    bool fits(const Json& value) const;
};

// How the service handles a kind of request, apart from calling its `rule`. Most kinds use the defaults.
struct Handling {
    bool isLogin = false;     // may create the player; the reply contains the whole player instead of changes
    bool storesReply = true;  // a repeated request gets the stored reply
    bool sendsPurses = true;  // the reply contains money, items and stamina even if they have not changed
    bool endsDuel = false;    // ends the reported duel if it is still running, unless it is against a bot
};

// A kind of request: its path, its members besides "uid" and "timestamp", the rule that handles it, and what
// else the service does for it.
struct RequestKind {
    const char* path;
    std::vector<Member> members;
    void (*rule)(Turn&);
    Handling handling = {};
};

// Returns null if the path is unknown.
const RequestKind* findRequest(std::string_view path);
// Rejects a request if a member is missing or has the wrong type.
void checkMembers(const RequestKind& kind, const Json& request);
const std::vector<RequestKind>& allRequests();
