#pragma once

#include <chrono>
#include <map>
#include <string>

struct in6_addr;

// Limits the connections of each address, so that nobody can use up all of them, and its new guests per
// minute, so that nobody can fill the disk. This machine's own address has no limit, because tests and
// players behind a local proxy connect from there.
class AddressLimits {
public:
    // 0 means no limit.
    AddressLimits(int maxConnections, int maxGuests) : maxConnections(maxConnections), maxGuests(maxGuests) {}

    bool allowsConnection(int connection) const;  // logs an address that has reached its limit
    void add(const void* client, int connection);
    void remove(const void* client);
    // Counts a new guest. Returns false if the address has reached its limit for this minute.
    bool allowsGuest(const void* client);

    // Returns the name under which an address is counted and logged. An IPv6 network counts as one address,
    // because a customer gets all of its addresses.
    static std::string nameOf(in6_addr address);

private:
    using Address = std::string;
    static constexpr const char* ownMachine = "";
    static Address addressOf(int connection);

    using Time = std::chrono::steady_clock;

    int maxConnections, maxGuests;
    std::map<const void*, Address> addresses;
    std::map<Address, int> connections;
    std::map<Address, int> guests;  // in the current minute
    Time::time_point minuteStart;
};
