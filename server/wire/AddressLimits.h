#pragma once

#include <chrono>
#include <map>
#include <string>

struct in6_addr;

// Limits each address in two ways: its open connections, so that nobody can use up all of them, and its new
// guests per minute, so that nobody can fill the disk. This machine's own address has no limits, because
// tests and players behind a local proxy connect from there.
class AddressLimits {
public:
    // 0 means no limit. If `maxConnections` is 0, guests are not limited either: the server is then behind a
    // proxy, so all players have the proxy's address.
    AddressLimits(int maxConnections, int maxGuests)
        : maxConnections(maxConnections), maxGuests(maxConnections > 0 ? maxGuests : 0) {}

    // True if one more connection from the address of this socket is allowed. Logs an address that has
    // reached its limit.
    bool allowsConnection(int socket) const;
    void add(const void* client, int socket);
    void remove(const void* client);
    // Counts a new guest. Returns false if the address has reached its limit for this minute.
    bool admitGuest(const void* client);

    // Returns the name under which an address is counted and logged. A whole IPv6 network counts as one
    // address, because internet providers give each customer a whole network.
    static std::string nameOf(in6_addr address);

private:
    using Address = std::string;
    static constexpr const char* ownMachine = "";  // an address without limits
    static Address addressOf(int socket);

    using Time = std::chrono::steady_clock;

    const int maxConnections, maxGuests;
    std::map<const void*, Address> clients;
    std::map<Address, int> connectionCounts;
    std::map<Address, int> guestCounts;  // in the current minute
    Time::time_point minuteStart;
};
