#pragma once

#include <string>

// This machine's addresses in the local network. An address is empty if the machine has none of its kind.
struct OwnAddresses {
    std::string ipv4, ipv6;

    static OwnAddresses find();
};

// If `host` is the name of a network interface, such as "eth0", returns its address; otherwise, returns
// `host`.
std::string addressOf(const std::string& host);

// True if the server accepts only connections from this machine.
bool acceptsOnlyThisMachine(const std::string& host);

// Tells the person who has started the server how players join it. `host` is the address on which the server
// listens.
std::string howToJoin(const std::string& host, int httpPort, int socketPort, const OwnAddresses& own);
