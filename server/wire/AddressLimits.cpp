// Counts connections and new guests by network address. `ownMachine` stands for this machine's own address,
// which has no limits. A limit of 0 means "no limit".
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

// Returns the same text for all IPv6 addresses of one network, so that they share the limits.
std::string AddressLimits::nameOf(in6_addr address) {
    char name[INET6_ADDRSTRLEN] = "";
    if (IN6_IS_ADDR_V4MAPPED(&address)) {
        inet_ntop(AF_INET, &address.s6_addr[12], name, sizeof name);
    } else {
        std::memset(&address.s6_addr[8], 0, 8);  // the first 8 bytes are the network
        inet_ntop(AF_INET6, &address, name, sizeof name);
    }
    return name;
}

AddressLimits::Address AddressLimits::addressOf(int socket) {
    sockaddr_storage own{}, other{};
    socklen_t ownLength = sizeof own, otherLength = sizeof other;
    getsockname(socket, reinterpret_cast<sockaddr*>(&own), &ownLength);
    const bool isConnected = getpeername(socket, reinterpret_cast<sockaddr*>(&other), &otherLength) == 0;
    if (!isConnected) return ownMachine;  // the client has already left, so no limit matters
    const in6_addr otherAddress = ipv6AddressOf(other), ownAddress = ipv6AddressOf(own);
    const bool isThisMachine = IN6_ARE_ADDR_EQUAL(&otherAddress, &ownAddress);
    return isThisMachine ? ownMachine : nameOf(otherAddress);
}

bool AddressLimits::allowsConnection(int socket) const {
    const Address address = addressOf(socket);
    if (maxConnections == 0 || address == ownMachine) return true;
    const auto count = connectionCounts.find(address);
    if (count == connectionCounts.end() || count->second < maxConnections) return true;
    writeLog(address + " has reached the limit of " + std::to_string(maxConnections) +
             " connections (--connections-each).");
    return false;
}

void AddressLimits::add(const void* client, int socket) {
    const Address address = addressOf(socket);
    if (clients.emplace(client, address).second) ++connectionCounts[address];
}

void AddressLimits::remove(const void* client) {
    const auto removed = clients.extract(client);
    if (!removed) return;
    const auto count = connectionCounts.find(removed.mapped());
    --count->second;
    if (count->second == 0) connectionCounts.erase(count);
}

bool AddressLimits::admitGuest(const void* client) {
    const auto known = clients.find(client);  // not found if the client has just disconnected
    if (maxGuests == 0 || known == clients.end() || known->second == ownMachine) return true;
    if (Time::now() - minuteStart > std::chrono::minutes(1)) {
        guestCounts.clear();
        minuteStart = Time::now();
    }
    int& guests = guestCounts[known->second];
    ++guests;
    return guests <= maxGuests;
}
