#pragma once

#include <libwebsockets.h>

#include <string>

#include "wire/AddressLimits.h"
#include "wire/HttpPort.h"
#include "wire/SocketPort.h"
#include "wire/Timers.h"

// The server on the network. It listens on two ports: one for requests and downloads, and one for WebSocket
// channels such as the chat. It also limits the connections of each address, closes idle ones and calls
// `tick` of the service and the channels.
//
// One thread does everything, so requests are answered one after the other.
class Server {
public:
    struct Settings {
        std::string host = "127.0.0.1";
        int httpPort = 1998;  // 0 picks a free port
        int socketPort = 9081;
        int speed = 1;   // how many times faster than normal the timers run
        int parent = 0;  // the process that started this server; when it ends, the server ends, too. 0: none
        // Limits for each address. 0 means no limit, for a server behind a proxy. This machine's own address
        // is never limited.
        int connectionsEach = 50;
        int guestsEach = 10;  // new guests per minute
    };

    // Throws std::runtime_error if a port is in use or the address does not belong to this machine.
    Server(const Settings& settings, Service& service, const Packages& packages);
    ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    void addChannel(const std::string& path, Channel& channel) { sockets.addChannel(path, channel); }
    int httpPort() const { return lws_get_vhost_listen_port(httpListener); }
    int socketPort() const { return lws_get_vhost_listen_port(socketListener); }

    // Runs the server until `stop` is called. Signal handlers may call `stop`.
    void run();
    void stop();

private:
    template <auto handler>
    static int onEvent(lws* client, lws_callback_reasons event, void* user, void* data, std::size_t length);
    bool allowsConnection(const void* socket) const;
    void countConnection(lws* client, lws_callback_reasons event);

    lws_context* createContext(int maxConnections);
    lws_vhost* listen(const std::string& host, int port, const lws_protocols* protocols);

    void watchParent(int parent);
    void tick();
    void tickService();

    // Each of these members needs the ones before it, so their order matters.
    Service& service;
    const int maxConnections;
    lws_context* context;
    Timers timers;
    AddressLimits limits;
    HttpPort http;
    SocketPort sockets;
    lws_vhost* httpListener = nullptr;
    lws_vhost* socketListener = nullptr;
    volatile bool isStopped = false;
};
