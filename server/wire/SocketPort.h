#pragma once

#include <libwebsockets.h>

#include <map>
#include <memory>
#include <string>

#include "wire/Channel.h"
#include "wire/Service.h"
#include "wire/SocketConnection.h"
#include "wire/Timers.h"

// The port for WebSockets. The path that a client connects to selects a channel, for example the chat.
class SocketPort {
public:
    SocketPort(Service& service, Timers& timers, int maxPerChannel);
    SocketPort(const SocketPort&) = delete;
    SocketPort& operator=(const SocketPort&) = delete;

    // One channel may have several paths.
    void addChannel(const std::string& path, Channel& channel) { channels[path] = &channel; }
    // Calls `tick` of each channel.
    void tick();

    // Handles an event of libwebsockets. Returns `keepOpen` or `closeConnection`.
    int handle(lws* client, lws_callback_reasons event, const char* data, std::size_t length);
    // Closes connections whose client does not read the frames that are waiting for it.
    void closeStalled();

private:
    bool openConnection(lws* client);
    int handleConnected(lws* client, SocketConnection& connection, lws_callback_reasons event,
                        const char* data, std::size_t length);
    int receive(lws* client, SocketConnection& connection, const char* bytes, std::size_t length);

    Service& service;
    Timers& timers;
    const int maxPerChannel;                   // connections
    std::map<std::string, Channel*> channels;  // by path
    std::map<lws*, std::shared_ptr<SocketConnection>> connections;
};
