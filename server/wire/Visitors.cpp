/*
 * Turns the two ends of a socket into an address name and counts connections and new guests under
 * it. `hasRoomFor` only looks; `enter` does the counting and remembers the name under the
 * visitor's pointer. `leave` and `bringGuest` find the name by that pointer, so they have no
 * effect on the counts without an earlier `enter`.
 */
#include "wire/Visitors.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <cstring>

#include "store/Log.h"

namespace {

// One of IPv4 in the form that it has at a port of IPv6.
in6_addr addressIn(const sockaddr_storage& end) {
    if (end.ss_family == AF_INET6) return reinterpret_cast<const sockaddr_in6&>(end).sin6_addr;
    in6_addr address{};
    // Gives the form ::ffff:a.b.c.d, which `nameOf` recognizes and turns back into a.b.c.d.
    address.s6_addr[10] = address.s6_addr[11] = 0xff;
    std::memcpy(&address.s6_addr[12], &reinterpret_cast<const sockaddr_in&>(end).sin_addr, 4);
    return address;
}

}  // namespace

std::string Visitors::nameOf(in6_addr address) {
    char name[INET6_ADDRSTRLEN] = "";
    if (IN6_IS_ADDR_V4MAPPED(&address)) {
        inet_ntop(AF_INET, &address.s6_addr[12], name, sizeof name);
    } else {
        // Clears the lower 64 bits, so that all addresses of one /64 network share a name and a
        // count.
        std::memset(&address.s6_addr[8], 0, 8);
        inet_ntop(AF_INET6, &address, name, sizeof name);
    }
    return name;
}

Visitors::Address Visitors::addressOf(int connection) {
    sockaddr_storage own{}, other{};
    socklen_t length = sizeof own;
    getsockname(connection, reinterpret_cast<sockaddr*>(&own), &length);
    length = sizeof other;
    if (getpeername(connection, reinterpret_cast<sockaddr*>(&other), &length) != 0)
        return here;  // he is gone
    const in6_addr from = addressIn(other), to = addressIn(own);
    // A connection within this machine has the same address at both ends.
    return IN6_ARE_ADDR_EQUAL(&from, &to) ? here : nameOf(from);
}

bool Visitors::hasRoomFor(int connection) const {
    const auto count = counts.find(addressOf(connection));
    if (mostEach == 0 || count == counts.end() || count->first == here || count->second < mostEach)
        return true;
    note(count->first + " has all connections that --connections-each allows: " + std::to_string(mostEach) +
         ".");
    return false;
}

void Visitors::enter(const void* visitor, int connection) {
    const Address address = addressOf(connection);
    // A second `enter` of the same visitor adds nothing, because `leave` takes off only one.
    if (visitors.emplace(visitor, address).second) ++counts[address];
}

void Visitors::leave(const void* visitor) {
    const auto entry = visitors.extract(visitor);
    if (!entry) return;
    const auto count = counts.find(entry.mapped());
    if (--count->second == 0) counts.erase(count);
}

bool Visitors::bringGuest(const void* visitor) {
    const auto known = visitors.find(visitor);
    if (mostEach == 0 || mostGuests == 0 || known == visitors.end() || known->second == here) return true;
    // The minute starts anew for all addresses together. With `mostGuests` 3, the fourth call
    // within it returns false.
    if (Time::now() - minute > std::chrono::minutes(1)) {
        guests.clear();
        minute = Time::now();
    }
    return ++guests[known->second] <= mostGuests;
}
