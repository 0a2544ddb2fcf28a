#include "host/ServerAddress.h"

#include <algorithm>

ServerAddress ServerAddress::parse(const std::string& text) {
    const std::string separator = "://";
    const size_t schemeEnd = text.find(separator);
    const size_t hostStart = schemeEnd == std::string::npos ? 0 : schemeEnd + separator.size();
    const size_t pathStart = std::min(text.find('/', hostStart), text.size());
    const size_t lastColon = text.rfind(':', pathStart);
    const bool hasColon = lastColon != std::string::npos && lastColon >= hostStart;
    // An IPv6 address contains colons itself, so it is in brackets, as in "[::1]:80".
    const bool isInBrackets = hasColon && text.find(']', lastColon) < pathStart;
    const size_t portStart = hasColon && !isInBrackets ? lastColon : pathStart;
    return {.scheme = text.substr(0, hostStart),
            .host = text.substr(hostStart, portStart - hostStart),
            .port = text.substr(portStart, pathStart - portStart),
            .path = text.substr(pathStart)};
}

ServerAddress ServerAddress::completedFrom(const ServerAddress& defaults) const {
    if (!scheme.empty()) return *this;
    return {.scheme = defaults.scheme,
            .host = host,
            .port = port.empty() ? defaults.port : port,
            .path = path.empty() ? defaults.path : path};
}
