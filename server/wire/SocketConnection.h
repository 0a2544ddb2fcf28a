#pragma once

#include <libwebsockets.h>

#include <deque>
#include <memory>
#include <string>

#include "wire/Channel.h"
#include "wire/Faults.h"
#include "wire/Timers.h"

// A client that is connected to a channel over a WebSocket. Frames wait in a queue until the client can
// receive them.
class SocketConnection : public Peer, public std::enable_shared_from_this<SocketConnection> {
public:
    SocketConnection(lws* client, std::string path, Channel& channel, Timers& timers, Faults& faults)
        : channel(channel), client(client), channelPath(std::move(path)), timers(timers), faults(faults) {}

    const std::string& path() const override { return channelPath; }
    void send(const std::string& text, const std::string& kind) override;
    void close() override;

    // Sends the next frame, or closes the connection after the last one. Returns the result for the callback
    // of libwebsockets.
    int writeNextFrame();
    // True if the client has not read anything for too long although frames are waiting for it.
    bool isStalled() const;
    bool isClosing() const { return closesAfterLastFrame; }

    Channel& channel;
    std::string incoming;  // the first parts of a frame that has not arrived completely

private:
    void enqueue(const std::string& frame);
    void enqueueLater(const std::string& frame, double delay);
    void noteProgress() { lastProgress = timers.now(); }

    lws* client;
    const std::string channelPath;
    Timers& timers;
    Faults& faults;
    std::deque<std::string> outgoing;
    std::size_t unreadBytes = 0;  // the total size of all outgoing frames
    bool closesAfterLastFrame = false;
    double lastProgress = 0;  // when the client last read a frame or had nothing to read
};
