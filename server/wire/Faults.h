#pragma once

#include <functional>
#include <limits>
#include <string>
#include <vector>

#include "store/Json.h"

// What really goes to a client, after a fault may have spoilt it.
struct Delivery {
    std::string text;
    double delay = 0;                                             // seconds
    bool isClosed = false;                                        // the connection ends without an answer
    bool isDropped = false;                                       // a frame that is not sent
    int times = 1;                                                // how often it is sent
    std::size_t bytes = std::numeric_limits<std::size_t>::max();  // sent of the length that was announced
};

// Faults that a test ordered: {on, skip, times, do, ...}.
//
// `on` is the path of a request, the name of a socket, or "*" for whatever comes next. The next replies or
// frames there go wrong, in the order in which the faults were given:
//   late {seconds}      comes later; the change is made at once
//   refuse              the connection is closed before anything happens
//   lose                everything happens, but the answer is lost
//   cut {bytes}         breaks off
//   text {text}         another text comes instead
//   error {code, msg}   an error comes, and nothing changes
//   merge {patch}       a JSON merge patch over the true answer
//   twice               the answer or frame comes twice
class Faults {
public:
    // False for one that is not in the list above.
    bool add(const Json& fault);
    void clear() { waiting.clear(); }

    // The fault for this reply or frame; null when all is well.
    Json take(const std::string& on);
    // Lays the fault over an answer. `answer` is called unless the fault takes its place.
    static Delivery spoil(const Json& fault, const std::function<std::string()>& answer);

private:
    std::vector<Json> waiting;
};
