#pragma once

#include <sys/socket.h>
#include <unistd.h>

// False if IPv6 is switched off in the kernel.
inline bool hasIPv6() {
    const int connection = socket(AF_INET6, SOCK_STREAM, 0);
    if (connection >= 0) close(connection);
    return connection >= 0;
}
