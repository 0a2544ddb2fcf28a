#pragma once

#include <functional>
#include <limits>
#include <string>
#include <vector>

#include "store/Json.h"

// The reply or frame that is sent to a client, after a test may have changed it.
struct Delivery {
    std::string text;
    double delay = 0;                                             // seconds
    bool isClosed = false;                                        // the connection is closed without it
    bool isDropped = false;                                       // the frame is not sent
    int times = 1;                                                // how many times the text is sent
    std::size_t bytes = std::numeric_limits<std::size_t>::max();  // then the connection breaks off
};

// Errors on the network, which tests order to find out how the game reacts.
//
// An order is a JSON object {on, skip, times, do, ...}. `on` is the path of a request, the kind of a frame,
// or
// "*" for all. The next `skip` replies or frames are sent normally, then `times` of them go wrong. Several
// orders are carried out one after the other. `do` is one of:
//     late {seconds}      replies later, but changes the player at once
//     refuse              closes the connection before anything happens
//     lose                handles the request, but does not send the reply
//     cut {bytes}         breaks off in the middle of the reply
//     text {text}         sends this text instead
//     error {code, msg}   sends an error and changes nothing
//     merge {patch}       applies a JSON merge patch to the reply
//     twice               sends the reply or frame twice
class Faults {
public:
    // Returns false if the order is invalid.
    bool add(const Json& order);
    void clear() { orders.clear(); }

    // Returns the order for this reply or frame, or null if there is none, and counts it as carried out.
    Json take(const std::string& on);
    // Carries out an order, or none if it is null. `makeText` handles the request and returns the reply. It
    // is not called if the order says that the request must not be handled.
    static Delivery apply(const Json& order, const std::function<std::string()>& makeText);

private:
    std::vector<Json> orders;
};
