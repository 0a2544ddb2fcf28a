#pragma once

#include <chrono>
#include <map>
#include <string>

struct in6_addr;

// Counts the connections from each address, so that nobody can take all places, and the new guests of a
// minute, so that nobody can fill the disk. This machine's own address has no limit: from there come tests,
// and everybody where a proxy stands in front.
class Visitors {
public:
    // 0: no limit at all
    Visitors(int mostEach, int mostGuests) : mostEach(mostEach), mostGuests(mostGuests) {}

    bool hasRoomFor(int connection) const;  // the log names an address that has none
    void enter(const void* visitor, int connection);
    void leave(const void* visitor);
    // He brings a new guest. False for one too many in this minute.
    bool bringGuest(const void* visitor);

    // Whom an address counts for, as the log names him: a whole network of IPv6, since each customer has one
    // and all addresses in it. One of IPv4, which reaches a port of IPv6 in another form, is itself.
    static std::string nameOf(in6_addr address);

private:
    using Address = std::string;
    static constexpr const char* here = "";
    static Address addressOf(int connection);

    using Time = std::chrono::steady_clock;

    int mostEach, mostGuests;
    std::map<const void*, Address> visitors;
    std::map<Address, int> counts;
    std::map<Address, int> guests;  // of the running minute
    Time::time_point minute;
};
