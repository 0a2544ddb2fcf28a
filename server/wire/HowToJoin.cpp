// Finds this machine's address in the network and names the commands with which players join.
#include "wire/HowToJoin.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <vector>

#include "wire/Server.h"

namespace {

// Returns an IPv4 or IPv6 address as text, or "" for any other kind.
std::string textOf(const sockaddr* address) {
    const int family = address ? address->sa_family : AF_UNSPEC;
    if (family != AF_INET && family != AF_INET6) return "";
    const socklen_t length = family == AF_INET ? sizeof(sockaddr_in) : sizeof(sockaddr_in6);
    char text[NI_MAXHOST] = "";
    getnameinfo(address, length, text, sizeof text, nullptr, 0, NI_NUMERICHOST);
    return text;
}

// Returns the address from which this machine would connect to `destination`, or "" if that is impossible.
// Connecting a UDP socket sends nothing.
std::string sourceFor(const char* destination) {
    addrinfo numeric{};
    numeric.ai_flags = AI_NUMERICHOST;
    numeric.ai_socktype = SOCK_DGRAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(destination, "9", &numeric, &found) != 0) return "";
    const int probe = socket(found->ai_family, SOCK_DGRAM, 0);
    sockaddr_storage source{};
    auto* const address = reinterpret_cast<sockaddr*>(&source);
    socklen_t length = sizeof source;
    const bool isConnected =
        connect(probe, found->ai_addr, found->ai_addrlen) == 0 && getsockname(probe, address, &length) == 0;
    if (probe >= 0) close(probe);
    freeaddrinfo(found);
    return isConnected ? textOf(address) : "";
}

// An address of one of this machine's network interfaces.
struct InterfaceAddress {
    std::string interface, text;
    int family;
    unsigned flags;  // of the interface, for example IFF_RUNNING

    bool has(unsigned flag) const { return (flags & flag) != 0; }
};

std::vector<InterfaceAddress> interfaceAddresses() {
    std::vector<InterfaceAddress> result;
    ifaddrs* first = nullptr;
    getifaddrs(&first);
    for (const ifaddrs* entry = first; entry; entry = entry->ifa_next) {
        const std::string text = textOf(entry->ifa_addr);
        if (!text.empty())
            result.push_back({entry->ifa_name, text, entry->ifa_addr->sa_family, entry->ifa_flags});
    }
    freeifaddrs(first);
    return result;
}

// Returns the address that others in the network most likely reach. Machines often have several, for example
// for a VPN or for virtual machines. The one that leads to the Internet is the best, a VPN's is the worst.
std::string addressInNetwork(int family, const char* somewhereInTheInternet) {
    const std::string forInternet = sourceFor(somewhereInTheInternet);
    enum Quality { None, Tunnel, Network, InternetAccess } bestQuality = None;
    std::string best;
    for (const InterfaceAddress& address : interfaceAddresses()) {
        const bool isLinkLocal = address.text.find('%') != std::string::npos;  // such as "fe80::1%eth0"
        const bool isUsable = address.family == family && address.has(IFF_RUNNING) &&
                              !address.has(IFF_LOOPBACK) && !isLinkLocal;
        if (!isUsable) continue;
        const Quality quality = address.has(IFF_POINTOPOINT)  ? Tunnel
                                : address.text == forInternet ? InternetAccess
                                                              : Network;
        if (quality <= bestQuality) continue;
        bestQuality = quality;
        best = address.text;
    }
    return best;
}

// Returns the command with which players join. Ports are only needed if they are not the defaults.
std::string command(const std::string& host, int httpPort, int socketPort) {
    const Server::Settings defaults;
    const bool needsPorts = httpPort != defaults.httpPort || socketPort != defaults.socketPort;
    const std::string ports =
        needsPorts ? ":" + std::to_string(httpPort) + "," + std::to_string(socketPort) : "";
    const bool isIPv6 = host.find(':') != std::string::npos;
    // Some shells would look for files that match the brackets.
    return "./play --server " + (isIPv6 ? "'[" + host + "]" + ports + "'" : host + ports);
}

}  // namespace

OwnAddresses OwnAddresses::find() {
    // Both destinations are reserved for examples.
    return {.ipv4 = addressInNetwork(AF_INET, "203.0.113.1"),
            .ipv6 = addressInNetwork(AF_INET6, "2001:db8::1")};
}

std::string addressOf(const std::string& host) {
    for (const InterfaceAddress& address : interfaceAddresses()) {
        if (address.interface == host && address.family == AF_INET) return address.text;
    }
    return host;
}

bool acceptsOnlyThisMachine(const std::string& host) {
    return host.starts_with("127.") || host == "::1" || host == "localhost";
}

std::string howToJoin(const std::string& host, int httpPort, int socketPort, const OwnAddresses& own) {
    const bool acceptsAllIPv4 = host == "0.0.0.0", acceptsAll = host == "::";
    const bool hasOnlyIPv6 = own.ipv4.empty() && !own.ipv6.empty();
    if (acceptsOnlyThisMachine(host) || (acceptsAllIPv4 && hasOnlyIPv6)) {
        const std::string forEverybody = hasOnlyIPv6 ? "::" : "0.0.0.0";
        return "Only this machine can join. Add --host " + forEverybody + " to play with others.";
    }
    const bool hasSingleAddress = !acceptsAllIPv4 && !acceptsAll;
    const std::string address = hasSingleAddress ? host : hasOnlyIPv6 ? own.ipv6 : own.ipv4;
    if (address.empty()) {
        return "Nobody else can join until this machine is connected to a network. "
               "Then start the server again to see its address.";
    }
    return "Friends on your network join with " + command(address, httpPort, socketPort) +
           ". You join with " + command(hasSingleAddress ? host : "localhost", httpPort, socketPort) +
           ". If your game is already open, start it again. Ctrl+C stops the server.";
}
