#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

namespace engine {

class WebSocket;

// Receives a connection's events in order, on the main thread.
class SocketDelegate {
public:
    virtual ~SocketDelegate() = default;
    virtual void onOpen(WebSocket*) = 0;
    virtual void onMessage(WebSocket*, const char* bytes, size_t length, bool isText) = 0;
    virtual void onClose(WebSocket*) = 0;
    virtual void onError(WebSocket*, int code) = 0;
};

// A WebSocket client. It has at most one connection at a time. It can be deleted at any time, even inside a
// call to its delegate; then the delegate is not called any more.
class WebSocket {
public:
    WebSocket();
    ~WebSocket();

    // Starts to connect. Returns false if the URL is invalid or there is a connection already. The delegate
    // is never called inside this function.
    //
    // If nothing has arrived for `pingSeconds`, a ping is sent. If there is still no answer after twice that
    // time, the connection is closed. If `pingSeconds` is 0, a silent connection is never closed.
    bool open(SocketDelegate* delegate, const std::string& url, uint16_t pingSeconds = 0);
    void send(const std::string& text);  // does nothing if there is no open connection
    void close();                        // calls `onClose`
    bool isOpen() const;

    static int connections();  // number of connections that exist or are being established

private:
    void disconnect();
    std::shared_ptr<struct SocketConnection> connection;  // null while the socket is closed
};

}  // namespace engine
