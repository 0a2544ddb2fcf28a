#pragma once

#include <limits>
#include <string>
#include <vector>

#include "store/Json.h"

// How a reply or a frame is sent to a client. Without a fault, `text` is sent once, without a delay.
struct Delivery {
    std::string text;
    double delay = 0;         // seconds
    bool isClosed = false;    // closes the connection instead of sending the text
    bool isDropped = false;   // only for WebSockets: drops the text, but keeps the connection open
    bool isRepeated = false;  // sends the text twice
    std::size_t maxBytes = std::numeric_limits<std::size_t>::max();  // sends only the start of the text
};

// Faults that a test causes on the network, to find out how the game reacts.
//
// A fault is a JSON object {on, skip, times, do, ...}. `on` is the path of a request, the kind of a frame, or
// "*" for everything. The next `skip` replies or frames are sent normally, then `times` of them go wrong.
// Several faults for the same request happen one after the other. `do` is one of:
//     late {seconds}      replies later, but changes the player at once
//     refuse              closes the connection and does not handle the request
//     lose                handles the request, but does not send the reply
//     cut {bytes}         sends only the first bytes of the reply
//     text {text}         sends this text instead
//     error {code, msg}   sends an error and does not handle the request
//     merge {patch}       applies a JSON merge patch to the reply
//     twice               sends the reply or frame twice
class Faults {
public:
    // Returns false if the fault is invalid.
    bool add(const Json& fault);
    void clear() { faults.clear(); }

    // Returns the fault for the next reply or frame and counts it as done. Returns null if there is none.
    Json take(const std::string& on);
    // False if the server must not handle the request.
    static bool allowsRequest(const Json& fault);
    // Applies the fault to a reply or frame. A fault that is null changes nothing.
    static Delivery apply(const Json& fault, std::string text);

private:
    std::vector<Json> faults;
};
