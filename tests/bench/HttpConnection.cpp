/*
 * Speaks just enough HTTP/1.1 for the benchmarks over a blocking socket. `request` posts, then
 * collects parts until the reply is complete. The connection stays open for the next request, so
 * the end of a reply is found by its length and not by the server closing the connection.
 */
#include "HttpConnection.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>
#include <utility>

#include "engine/base/Format.h"

namespace {

constexpr std::string_view endOfHeaders = "\r\n\r\n";

// Returns false if a part of the headers or of the body is still missing. Throws an exception if the server
// reports an error.
bool isComplete(const std::string& reply) {
    constexpr std::string_view lengthHeader = "content-length: ";  // in lower case, as the server writes it
    const size_t headersEnd = reply.find(endOfHeaders);
    // The status and the length are judged only after all headers have arrived, since a part of
    // them could be cut off anywhere.
    if (headersEnd == reply.npos) return false;
    if (!reply.starts_with("HTTP/1.1 200")) throw std::runtime_error("The server has replied: " + reply);
    const size_t lengthAt = reply.find(lengthHeader);
    if (lengthAt == reply.npos) throw std::runtime_error("The reply has no length: " + reply);
    const size_t bodySize = std::stoul(reply.substr(lengthAt + lengthHeader.size()));
    // If the headers end at 80 and the body has 20 bytes, the reply is complete at 80 + 4 + 20 =
    // 104 bytes.
    return reply.size() >= headersEnd + endOfHeaders.size() + bodySize;
}

}  // namespace

HttpConnection::HttpConnection(int port) : socket(::socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (connect(socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) {
        // The destructor does not run when a constructor throws, so the socket must be closed
        // here.
        close(socket);
        throw std::runtime_error("The server does not accept a connection.");
    }
}

// The -1 keeps the destructor of the old object from closing the socket that now belongs to this
// one.
HttpConnection::HttpConnection(HttpConnection&& other) noexcept : socket(std::exchange(other.socket, -1)) {}

HttpConnection::~HttpConnection() {
    if (socket >= 0) close(socket);
}

void HttpConnection::sendBytes(std::string_view bytes) const {
    while (!bytes.empty()) {
        // `send` may accept only some of the bytes, so the loop goes on with the rest.
        // MSG_NOSIGNAL turns a closed connection into an error, where otherwise SIGPIPE would end
        // the program.
        const ssize_t sent = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent < 0) throw std::runtime_error("The server has closed a connection.");
        bytes.remove_prefix(static_cast<size_t>(sent));
    }
}

void HttpConnection::post(const std::string& path, const std::string& body) const {
    const std::string headers =
        engine::format("POST /%s HTTP/1.1\r\nHost: bench\r\nContent-Length: %d\r\n\r\n", path,
                       static_cast<int>(body.size()));
    sendBytes(headers + body);
}

bool HttpConnection::receivePart(std::string& reply) const {
    char bytes[65536];
    const ssize_t count = recv(socket, bytes, sizeof bytes, 0);
    // 0 means that the server has closed its side, a negative number that receiving failed.
    if (count <= 0) throw std::runtime_error("The server has closed a connection.");
    reply.append(bytes, static_cast<size_t>(count));
    // Looks at `reply` from its beginning, so the caller must start each reply with an empty
    // string.
    return isComplete(reply);
}

std::string HttpConnection::request(const std::string& path, const std::string& body) const {
    std::string reply;
    post(path, body);
    while (!receivePart(reply)) {
    }
    return reply.substr(reply.find(endOfHeaders) + endOfHeaders.size());
}
