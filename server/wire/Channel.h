#pragma once

#include <string>

// A client that is connected to a WebSocket.
class Peer {
public:
    virtual ~Peer() = default;
    // Sends a frame. `kind` is only used by tests, which can cause faults in frames of one kind.
    virtual void send(const std::string& text, const std::string& kind) = 0;
    // Closes the connection after the last frame has been sent. `Channel::leave` is called later, never
    // during this call.
    virtual void close() = 0;
    // The path of the WebSocket, for example "/chat/".
    virtual const std::string& path() const = 0;
};

// The server's side of all WebSockets with the same path, for example the chat. A peer is valid from `enter`
// until `leave` returns.
class Channel {
public:
    virtual ~Channel() = default;
    virtual void enter(Peer& peer) = 0;
    virtual void receive(Peer& peer, const std::string& text) = 0;
    // Also called for a client that disappears during the handshake, before `enter`.
    virtual void leave(Peer& peer) = 0;
    // Called several times a second.
    virtual void tick() {}
};
