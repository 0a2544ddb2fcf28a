#pragma once

#include <cstdint>
#include <map>

// Counts the connections from each address, so that nobody can take all places. This machine's own address
// has no limit: from there come tests, and everybody where a proxy stands in front.
class Visitors {
public:
    explicit Visitors(int mostEach) : mostEach(mostEach) {}  // 0: no limit at all

    bool hasRoomFor(int connection) const;
    void enter(const void* visitor, int connection);
    void leave(const void* visitor);

private:
    using Address = std::uint32_t;
    static constexpr Address here = 0;
    static Address addressOf(int connection);

    int mostEach;
    std::map<const void*, Address> visitors;
    std::map<Address, int> counts;
};
