#pragma once

#include <functional>
#include <variant>
#include <vector>

#include "Ear.h"
#include "Numbers.h"

class RequestData;

// A request that the game sends, and what happens when the reply arrives.
struct Exchange {
    const char* path;
    const char* sends;  // exactly what the server receives; `Exchanges.cpp` explains the abbreviations
    std::function<void(RequestData*)> send;
    std::variant<const char*, enum_LyaerStage, Ear*> then;  // a message, the next screen or a callback
    std::function<bool()> isApplied = [] { return true; };  // the game state contains the reply
};

std::vector<Exchange> allExchanges();
