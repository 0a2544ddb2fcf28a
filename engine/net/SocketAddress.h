#pragma once

#include <optional>
#include <string>

namespace engine {

struct SocketAddress {
    std::string hostHeader;  // as in the URL; IPv6 addresses have brackets around them
    std::string host;        // the same without brackets
    std::string path;
    int port = 80;
    bool isSecure = false;

    static std::optional<SocketAddress> parse(const std::string& url);  // nothing if the URL is invalid
};

}  // namespace engine
