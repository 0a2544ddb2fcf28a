#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "Ear.h"
#include "Numbers.h"

class RequestData;

// A request that the game sends, and what happens when the reply arrives.
struct Exchange {
    const char* path;
    const char* sends;  // exactly what the server receives; `Exchanges.cpp` explains the abbreviations
    std::function<void(RequestData*)> send;

    // Each reply has one of these effects.
    const char* posts = "";                     // a message to the screen that has sent the request
    std::optional<enum_LyaerStage> opens = {};  // the next screen
    Ear* calls = nullptr;                       // the callback of the request
    std::function<bool()> isApplied = [] { return true; };  // True if the game has stored the reply's values.
};

std::vector<Exchange> allExchanges();
