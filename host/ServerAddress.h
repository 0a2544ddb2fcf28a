#pragma once

#include <string>

// The address of a server, split into its parts. The parts contain their separators, so that joining them
// yields the address again: "ws://", "host", ":9081" and "/path". A missing part is empty.
struct ServerAddress {
    std::string scheme, host, port, path;

    static ServerAddress parse(const std::string& text);
    std::string text() const { return scheme + host + port + path; }
    // Takes missing parts, except for the host, from `defaults`. An address with a scheme counts as complete.
    ServerAddress completedFrom(const ServerAddress& defaults) const;
};
