#pragma once

#include <libwebsockets.h>

#include <deque>
#include <string>

// One client of a socket of the server. Frames are read one after the other.
class SocketClient {
public:
    SocketClient(int port, const std::string& path);
    ~SocketClient();
    SocketClient(const SocketClient&) = delete;
    SocketClient& operator=(const SocketClient&) = delete;

    static constexpr double patience = 60;  // seconds, for what surely comes: a busy machine is slow

    void send(const std::string& text);
    // The next frame; "" when none comes in time or the server has closed the socket.
    std::string next(double seconds = patience);
    // True when the server closes the socket in time.
    bool isClosed(double seconds = patience);

private:
    static int onEvent(lws* wsi, lws_callback_reasons reason, void* user, void* in, std::size_t length);
    void waitUntil(double seconds, auto isDone);

    std::string path;
    lws_context* context = nullptr;
    lws* socket = nullptr;
    std::deque<std::string> outgoing, incoming;
    std::string partial;
    bool isOpen = false, isOver = false;
};
