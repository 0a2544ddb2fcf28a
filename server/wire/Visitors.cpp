#include "wire/Visitors.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <string>

#include "store/Log.h"

Visitors::Address Visitors::addressOf(int connection) {
    sockaddr_in own{}, other{};
    socklen_t length = sizeof own;
    getsockname(connection, reinterpret_cast<sockaddr*>(&own), &length);
    length = sizeof other;
    getpeername(connection, reinterpret_cast<sockaddr*>(&other), &length);
    return own.sin_addr.s_addr == other.sin_addr.s_addr ? here : other.sin_addr.s_addr;
}

bool Visitors::hasRoomFor(int connection) const {
    const auto count = counts.find(addressOf(connection));
    if (mostEach == 0 || count == counts.end() || count->first == here || count->second < mostEach)
        return true;
    char name[INET_ADDRSTRLEN] = "";
    inet_ntop(AF_INET, &count->first, name, sizeof name);
    note(std::string(name) +
         " has all connections that --connections-each allows: " + std::to_string(mostEach) + ".");
    return false;
}

void Visitors::enter(const void* visitor, int connection) {
    const Address address = addressOf(connection);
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
    if (Time::now() - minute > std::chrono::minutes(1)) {
        guests.clear();
        minute = Time::now();
    }
    return ++guests[known->second] <= mostGuests;
}
