#pragma once

#include <sys/socket.h>
#include <unistd.h>

// Some machines have it switched off in the kernel.
inline bool hasIPv6() {
    const int line = socket(AF_INET6, SOCK_STREAM, 0);
    if (line >= 0) close(line);
    return line >= 0;
}
