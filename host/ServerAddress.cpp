/*
 * Cuts an address at the end of the scheme, at the port's colon and at the first slash after the
 * host, and can fill gaps from a second address.
 */
#include "host/ServerAddress.h"

#include <algorithm>

ServerAddress ServerAddress::parse(const std::string& text) {
    const std::string separator = "://";
    const size_t schemeEnd = text.find(separator);
    const size_t hostStart = schemeEnd == std::string::npos ? 0 : schemeEnd + separator.size();
    // Starting at hostStart skips the slashes of "://"; without a later slash, the path is empty.
    const size_t pathStart = std::min(text.find('/', hostStart), text.size());
    const std::string hostAndPort = text.substr(hostStart, pathStart - hostStart);
    // An IPv6 address contains colons itself, so it is in brackets, as in "[::1]:80".
    const size_t lastColon = hostAndPort.rfind(':');
    // A "]" after the last colon means that this colon is part of the host: "[::1]" has no port,
    // "[::1]:80" has ":80".
    const bool hasPort =
        lastColon != std::string::npos && hostAndPort.find(']', lastColon) == std::string::npos;
    const size_t portStart = hasPort ? lastColon : hostAndPort.size();
    return {.scheme = text.substr(0, hostStart),
            .host = hostAndPort.substr(0, portStart),
            .port = hostAndPort.substr(portStart),
            .path = text.substr(pathStart)};
}

ServerAddress ServerAddress::completedFrom(const ServerAddress& defaults) const {
    if (!scheme.empty()) return *this;
    return {.scheme = defaults.scheme,
            .host = host,
            .port = port.empty() ? defaults.port : port,
            .path = path.empty() ? defaults.path : path};
}
