#pragma once

#include <libwebsockets.h>

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "wire/Channel.h"
#include "wire/Service.h"
#include "wire/Visitors.h"

// The two ports: requests and packages over HTTP, and the channels behind the paths of the socket port. One
// thread does everything, so requests are answered one after the other.
class Server {
public:
    struct Settings {
        std::string host = "127.0.0.1";
        int httpPort = 1998;  // 0 is any free one
        int socketPort = 9081;
        int speed = 1;   // timers ring so many times as early
        int parent = 0;  // the process that started this one, and whose end ends it; 0: none
        // From one address at a time; 0: no limit, for a server behind a proxy. This machine's own has none.
        int connectionsEach = 50;
        int guestsEach = 10;  // new ones from one address in a minute; the same holds
    };

    // Throws std::runtime_error when a port is taken, or the address is another machine's.
    Server(const Settings& settings, Service& service, const Packages& packages);
    ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    void addChannel(const std::string& path, Channel& channel) { channels[path] = &channel; }
    int httpPort() const;
    int socketPort() const;

    // Serves until `stop`, which a signal handler may call.
    void run();
    void stop();
    // Calls back once, after some seconds.
    void after(double seconds, std::function<void()> action);

private:
    struct Exchange;
    struct Connection;
    struct Alarm;

    lws_vhost* listen(const Settings& settings, int port, const lws_protocols* protocols);
    void endWith(int parent);
    void tick();
    void serveTime();
    void endStalled();

    // Counts who comes and goes. False for one too many from his address.
    bool admits(lws* wsi, lws_callback_reasons reason, const void* in);
    static int onHttp(lws* wsi, lws_callback_reasons reason, void* user, void* in, std::size_t length);
    static int onSocket(lws* wsi, lws_callback_reasons reason, void* user, void* in, std::size_t length);
    int serveHttp(lws* wsi, lws_callback_reasons reason, const char* in, std::size_t length);
    int serveSocket(lws* wsi, lws_callback_reasons reason, const char* in, std::size_t length);

    int beginExchange(lws* wsi, const std::string& path);
    Exchange* unanswered(lws* wsi);
    int readBody(lws* wsi, const char* bytes, std::size_t length);
    int awaitTurn(lws* wsi);
    int answerRequest(lws* wsi, Exchange& exchange);
    int sendPackage(lws* wsi, const std::string& path);
    static void findPart(lws* wsi, Exchange& exchange, const std::filesystem::path& file);
    static bool beginAnswer(Exchange& exchange);
    int writeLater(lws* wsi, const Exchange& exchange);  // when the line is free, or after a delay
    int writeAnswer(lws* wsi);
    bool writeHead(lws* wsi, Exchange& exchange);

    bool admit(lws* wsi);
    int receive(lws* wsi, const char* bytes, std::size_t length);
    int writeFrame(lws* wsi);

    Service& service;
    const Packages& packages;
    const int speed;
    Visitors visitors;
    const lws* asking = nullptr;  // whose request is being answered
    int mostOfChannel = 0;        // sockets
    std::map<std::string, Channel*> channels;
    std::map<lws*, std::unique_ptr<Exchange>> exchanges;
    std::map<lws*, std::unique_ptr<Connection>> connections;
    std::map<Alarm*, std::unique_ptr<Alarm>> alarms;
    lws_context* context = nullptr;
    lws_vhost* http = nullptr;
    lws_vhost* sockets = nullptr;
    volatile bool isStopped = false;
};
