#pragma once

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

// False if this machine has no IPv6 addresses, not even "::1".
inline bool hasIPv6() {
    sockaddr_in6 self{};
    self.sin6_family = AF_INET6;
    self.sin6_addr = in6addr_loopback;
    const int probe = socket(AF_INET6, SOCK_STREAM, 0);
    const bool isBound = bind(probe, reinterpret_cast<const sockaddr*>(&self), sizeof self) == 0;
    if (probe >= 0) close(probe);
    return isBound;
}
