// Parses the URLs of WebSockets, for example "wss://example.com:8443/game" or "ws://[::1]:8080/".
#include "engine/net/SocketAddress.h"

#include <algorithm>
#include <cstdlib>

namespace engine {

std::optional<SocketAddress> SocketAddress::parse(const std::string& url) {
    constexpr std::string_view separator = "://";
    const size_t schemeEnd = url.find(separator);
    const std::string scheme = url.substr(0, schemeEnd);
    if (schemeEnd == std::string::npos || (scheme != "ws" && scheme != "wss")) return std::nullopt;
    SocketAddress address;
    address.isSecure = scheme == "wss";
    const size_t start = schemeEnd + separator.size();
    const size_t slash = std::min(url.find('/', start), url.size());
    address.path = slash < url.size() ? url.substr(slash) : "/";
    std::string host = url.substr(start, slash - start);

    // The port follows the last colon, unless that colon is inside the brackets of an IPv6 address.
    address.port = address.isSecure ? 443 : 80;
    const size_t colon = host.rfind(':');
    const bool hasPort = colon != std::string::npos && host.find(']', colon) == std::string::npos;
    if (hasPort) {
        address.port = std::atoi(host.c_str() + colon + 1);
        host.resize(colon);
    }
    if (host.empty() || address.port <= 0 || address.port >= 65536) return std::nullopt;
    const bool isBracketed = host.starts_with('[') && host.ends_with(']');
    address.hostHeader = host;
    address.host = isBracketed ? host.substr(1, host.size() - 2) : host;
    return address;
}

}  // namespace engine
