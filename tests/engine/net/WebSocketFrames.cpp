/*
 * Builds and reads the few pieces of WebSocket data that a test server needs. acceptWebSocket()
 * must come first on a connection: it answers the client's HTTP request with a proof derived from
 * its key. From then on both sides exchange frames, which makeFrame() writes without a mask, as a
 * server must, and kindOf() classifies.
 */
#include "engine/net/WebSocketFrames.h"

#include <libwebsockets.h>

#include <array>

#include "engine/net/LittleServer.h"

namespace {

// Returns the text with which a server proves that it has read the client's key.
std::string proofFor(const std::string& key) {
    const std::string salted = key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";  // the same for all servers
    std::array<unsigned char, 20> digest;
    lws_SHA1(reinterpret_cast<const unsigned char*>(salted.data()), salted.size(), digest.data());
    std::array<char, 64> text;
    // The 20 bytes of the digest become 28 characters. The function also writes the terminating
    // zero, on which the conversion to std::string below relies.
    lws_b64_encode_string(reinterpret_cast<const char*>(digest.data()), digest.size(), text.data(),
                          text.size());
    return text.data();
}

}  // namespace

void acceptWebSocket(int socket, const std::string& request) {
    const std::string header = "Sec-WebSocket-Key: ";
    const size_t start = request.find(header) + header.size(), end = request.find('\r', start);
    const std::string key = request.substr(start, end - start);
    LittleServer::send(socket,
                       "HTTP/1.1 101 Switching Protocols\r\n"
                       "Upgrade: websocket\r\n"
                       "Connection: Upgrade\r\n"
                       "Sec-WebSocket-Accept: " +
                           proofFor(key) + "\r\n\r\n");
}

std::string makeFrame(FrameKind kind, const std::string& payload, FramePosition position) {
    const int lastFrameBit = position == FramePosition::Last ? 0x80 : 0;
    std::string bytes(1, static_cast<char>(static_cast<int>(kind) | lastFrameBit));
    // Small lengths are stored directly. The numbers 126 and 127 mean that the length follows in 2 or 8
    // bytes.
    int lengthBytes = 0;
    if (payload.size() < 126) {
        bytes += static_cast<char>(payload.size());
    } else if (payload.size() < 65536) {
        bytes += static_cast<char>(126);
        lengthBytes = 2;
    } else {
        bytes += static_cast<char>(127);
        lengthBytes = 8;
    }
    // The highest byte comes first: 300000 is stored as 00 00 00 00 00 04 93 E0. Small payloads
    // skip the loop.
    for (int i = lengthBytes; i-- > 0;) bytes += static_cast<char>(payload.size() >> (8 * i));
    return bytes + payload;
}

FrameKind kindOf(const std::string& frame) {
    // Removes the bit of the last frame, so 0x81 gives Text.
    constexpr int kindBits = 0x0f;
    return static_cast<FrameKind>(frame[0] & kindBits);
}
