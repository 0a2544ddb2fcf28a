#pragma once

#include <map>
#include <string>

#include "store/Clock.h"
#include "store/Json.h"

// The players who are online, and what their clients know about them. Players who have sent no request for
// ten minutes are removed. When they come back, their client gets everything about its player again.
class PresentPlayers {
public:
    void noteRequest(const std::string& uid, Seconds now) { players[uid].lastRequest = now; }
    bool contains(const std::string& uid, Seconds now) const;
    void removeSilent(Seconds now);
    void clear() { players.clear(); }

    // Returns the player as shown by the last reply (see rules/View.h), or null if the client knows nothing.
    const Json& knownView(const std::string& uid) const;
    void setKnownView(const std::string& uid, const Json& view) { players[uid].knownView = view; }

private:
    struct Presence {
        Seconds lastRequest = 0;
        Json knownView;
    };

    void limitNumber();

    std::map<std::string, Presence> players;  // by uid
};
