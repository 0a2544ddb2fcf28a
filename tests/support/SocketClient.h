#pragma once

#include <libwebsockets.h>

#include <deque>
#include <string>

// A WebSocket connection to the server.
class SocketClient {
public:
    SocketClient(int port, const std::string& path);
    ~SocketClient();
    SocketClient(const SocketClient&) = delete;
    SocketClient& operator=(const SocketClient&) = delete;

    static constexpr double patience = 60;  // seconds; long, because a busy machine is slow

    void send(const std::string& text);
    // Returns the next text, or "" if none arrives in time or the server closes the connection.
    std::string next(double seconds = patience);
    // Waits until the server closes the connection. False if it does not do so in time.
    bool closes(double seconds = patience);

private:
    static int onEvent(lws* wsi, lws_callback_reasons reason, void* user, void* in, std::size_t length);
    void connect(int port);
    void waitUntil(double seconds, auto isDone);
    void receive(lws* wsi, const char* bytes, std::size_t length);
    void sendNext(lws* wsi);

    std::string path;
    lws_context* context = nullptr;
    lws* socket = nullptr;
    std::deque<std::string> outgoing, incoming;
    std::string partial;  // the beginning of a text that is still arriving
    bool hasOpened = false, isOver = false;
};
