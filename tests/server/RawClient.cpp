// Sends bytes to the server without an HTTP library.
#include "RawClient.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <utility>

#include "server/store/Json.h"
#include "server/wire/Form.h"
#include "server/wire/Service.h"

// The socket is bound to its own address before it connects, because otherwise the system would
// choose the source address. A failed bind or connect is only recorded as a test failure, and the
// constructor continues.
RawClient::RawClient(int port, unsigned lastByte) : socket(::socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in server{}, own{};
    server.sin_family = own.sin_family = AF_INET;
    server.sin_port = htons(static_cast<std::uint16_t>(port));
    server.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    // For example, a `lastByte` of 20 gives 127.0.0.20. The port in `own` stays 0, so the system
    // picks a free one.
    own.sin_addr.s_addr = htonl(INADDR_LOOPBACK - 1 + lastByte);  // the last byte of `INADDR_LOOPBACK` is 1
    EXPECT_EQ(bind(socket, reinterpret_cast<sockaddr*>(&own), sizeof own), 0);
    EXPECT_EQ(connect(socket, reinterpret_cast<sockaddr*>(&server), sizeof server), 0);
    // Without this limit, a silent server would block `recv` forever. With it, `recv` returns -1
    // and `waitForEvent` reports a timeout.
    const timeval timeout{60, 0};
    setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &timeout, sizeof timeout);
}

RawClient::~RawClient() {
    if (socket >= 0) close(socket);
}

// The -1 keeps the destructor of `other` from closing the socket that now belongs to this object.
RawClient::RawClient(RawClient&& other) noexcept : socket(std::exchange(other.socket, -1)) {}

bool RawClient::send(const std::string& bytes) {
    // Without `MSG_NOSIGNAL`, writing to a closed connection would raise SIGPIPE and end the whole
    // test program.
    return ::send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL) >= 0;
}

RawClient::Event RawClient::waitForEvent() {
    char byte = 0;
    // Peeking leaves the byte in the queue, so a later `readAll` still returns it.
    const ssize_t count = recv(socket, &byte, 1, MSG_PEEK);
    if (count > 0) return Event::Data;
    // A count of 0 is an orderly close. `errno` is only meaningful after -1.
    const bool isClosed = count == 0 || errno == ECONNRESET;
    return isClosed ? Event::Closed : Event::Timeout;
}

bool RawClient::isAnswered() {
    return waitForEvent() == Event::Data;
}

bool RawClient::isAnsweredWith(const std::string& firstBytes) {
    std::string answer(firstBytes.size(), '\0');
    // This waits for the full length. If the connection closes or times out earlier, the rest
    // stays '\0' and the comparison fails.
    recv(socket, answer.data(), answer.size(), MSG_PEEK | MSG_WAITALL);
    return answer == firstBytes;
}

bool RawClient::closes() {
    return waitForEvent() == Event::Closed;
}

std::string RawClient::readAll() {
    std::string all;
    std::array<char, 65536> part;
    while (true) {
        const ssize_t count = recv(socket, part.data(), part.size(), 0);
        // Both a close and a timeout end the loop, and the bytes received so far are returned.
        if (count <= 0) return all;
        all.append(part.data(), static_cast<std::size_t>(count));
    }
}

// Content-Length must match the body: "hello" has 5 bytes.
const std::string validRequest = "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 5\r\n\r\nhello";

std::string handshakeFor(const std::string& path) {
    return "GET " + path +
           " HTTP/1.1\r\nHost: x\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
           "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nSec-WebSocket-Version: 13\r\n\r\n";
}

std::string loginForm(const std::string& uid) {
    const std::string text = Json::object({{"uid", uid},
                                           {"timestamp", 1},
                                           {"last_update_time", 0},
                                           {"openid", ""},
                                           {"token", ""},
                                           {"platform", ""},
                                           {"client_version", ""},
                                           {"arena", ""}})
                                 .write();
    // The signature covers exactly the text that is sent, so the JSON is written only once. It
    // uses the default salt of the settings.
    return "data=" + text + "&captcha=" + signatureOf(text, Service::Settings().salt);
}
