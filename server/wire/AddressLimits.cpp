#include "wire/AddressLimits.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <cstring>

#include "store/Log.h"

namespace {

// Returns the address of a socket. IPv4 addresses are written as IPv6 ("::ffff:10.0.0.7").
in6_addr ipv6AddressOf(const sockaddr_storage& end) {
    if (end.ss_family == AF_INET6) return reinterpret_cast<const sockaddr_in6&>(end).sin6_addr;
    in6_addr address{};
    address.s6_addr[10] = address.s6_addr[11] = 0xff;
    std::memcpy(&address.s6_addr[12], &reinterpret_cast<const sockaddr_in&>(end).sin_addr, 4);
    return address;
}

}  // namespace

std::string AddressLimits::nameOf(in6_addr address) {
    char name[INET6_ADDRSTRLEN] = "";
    if (IN6_IS_ADDR_V4MAPPED(&address)) {
        inet_ntop(AF_INET, &address.s6_addr[12], name, sizeof name);
    } else {
        std::memset(&address.s6_addr[8], 0, 8);
        inet_ntop(AF_INET6, &address, name, sizeof name);
    }
    return name;
}

AddressLimits::Address AddressLimits::addressOf(int connection) {
    sockaddr_storage own{}, other{};
    socklen_t length = sizeof own;
    getsockname(connection, reinterpret_cast<sockaddr*>(&own), &length);
    length = sizeof other;
    if (getpeername(connection, reinterpret_cast<sockaddr*>(&other), &length) != 0)
        return ownMachine;  // already disconnected
    const in6_addr from = ipv6AddressOf(other), to = ipv6AddressOf(own);
    return IN6_ARE_ADDR_EQUAL(&from, &to) ? ownMachine : nameOf(from);
}

bool AddressLimits::allowsConnection(int connection) const {
    const Address address = addressOf(connection);
    if (maxConnections == 0 || address == ownMachine) return true;
    const auto count = connections.find(address);
    if (count == connections.end() || count->second < maxConnections) return true;
    note(address + " has reached the limit of " + std::to_string(maxConnections) +
         " connections (--connections-each).");
    return false;
}

void AddressLimits::add(const void* client, int connection) {
    const Address address = addressOf(connection);
    if (addresses.emplace(client, address).second) ++connections[address];
}

void AddressLimits::remove(const void* client) {
    const auto entry = addresses.extract(client);
    if (!entry) return;
    const auto count = connections.find(entry.mapped());
    if (--count->second == 0) connections.erase(count);
}

bool AddressLimits::allowsGuest(const void* client) {
    const auto address = addresses.find(client);
    if (maxConnections == 0 || maxGuests == 0 || address == addresses.end() || address->second == ownMachine)
        return true;
    if (Time::now() - minuteStart > std::chrono::minutes(1)) {
        guests.clear();
        minuteStart = Time::now();
    }
    return ++guests[address->second] <= maxGuests;
}
