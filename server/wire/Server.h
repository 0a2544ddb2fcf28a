#pragma once

#include <libwebsockets.h>

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "wire/AddressLimits.h"
#include "wire/Channel.h"
#include "wire/Service.h"

// The two ports of the server: one for requests and downloads over HTTP, and one for WebSocket channels such
// as the chat. One thread does everything, so requests are answered one after the other.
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

    void addChannel(const std::string& path, Channel& channel) { channels[path] = &channel; }
    int httpPort() const;
    int socketPort() const;

    // Runs the server until `stop` is called. Signal handlers may call `stop`.
    void run();
    void stop();
    // Calls the action once, after this many seconds.
    void after(double seconds, std::function<void()> action);

private:
    struct Exchange;
    struct Connection;
    struct Alarm;

    lws_vhost* listen(const Settings& settings, int port, const lws_protocols* protocols);
    void watchParent(int parent);
    void tick();
    void tickService();
    void closeStalled();

    // Counts the connections of each address. Returns false if a new one exceeds the limit.
    bool countConnection(lws* wsi, lws_callback_reasons reason, const void* in);
    static int onHttp(lws* wsi, lws_callback_reasons reason, void* user, void* in, std::size_t length);
    static int onSocket(lws* wsi, lws_callback_reasons reason, void* user, void* in, std::size_t length);
    int serveHttp(lws* wsi, lws_callback_reasons reason, const char* in, std::size_t length);
    int serveSocket(lws* wsi, lws_callback_reasons reason, const char* in, std::size_t length);

    int startExchange(lws* wsi, const std::string& path);
    Exchange* pendingRequest(lws* wsi);
    int readBody(lws* wsi, const char* bytes, std::size_t length);
    int queueRequest(lws* wsi);
    int handleRequest(lws* wsi, Exchange& exchange);
    int sendPackage(lws* wsi, const std::string& path);
    static void selectRange(lws* wsi, Exchange& exchange, const std::filesystem::path& file);
    static bool startReply(Exchange& exchange);
    int writeLater(lws* wsi, const Exchange& exchange);  // when the socket is ready or the delay is over
    int writeReply(lws* wsi);
    bool writeHeader(lws* wsi, Exchange& exchange);

    bool openChannel(lws* wsi);
    int receive(lws* wsi, const char* bytes, std::size_t length);
    int writeFrame(lws* wsi);

    Service& service;
    const Packages& packages;
    const int speed;
    AddressLimits limits;
    const lws* requestingClient = nullptr;  // the connection whose request is being handled
    int maxPerChannel = 0;                  // connections per channel
    std::map<std::string, Channel*> channels;
    std::map<lws*, std::unique_ptr<Exchange>> exchanges;
    std::map<lws*, std::unique_ptr<Connection>> connections;
    std::map<Alarm*, std::unique_ptr<Alarm>> alarms;
    lws_context* context = nullptr;
    lws_vhost* http = nullptr;
    lws_vhost* sockets = nullptr;
    volatile bool isStopped = false;
};
