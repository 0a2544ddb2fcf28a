#pragma once

#include <string>

// A client that is connected to one of the sockets.
class Peer {
public:
    virtual ~Peer() = default;
    // `kind` names the frame for tests that want it spoilt.
    virtual void send(const std::string& text, const std::string& kind) = 0;
    virtual void close() = 0;
    // Where he connected: "/chat/".
    virtual const std::string& path() const = 0;
};

// What happens behind the path of a socket, such as the chat. A peer is valid from `enter` to the end of
// `leave`.
class Channel {
public:
    virtual ~Channel() = default;
    virtual void enter(Peer& peer) = 0;
    virtual void hear(Peer& peer, const std::string& text) = 0;
    virtual void leave(Peer& peer) = 0;
    // Called a few times a second.
    virtual void tick() {}
};
