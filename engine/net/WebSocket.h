#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

namespace engine {

class WebSocket;

// Told on the main thread, in order.
class SocketDelegate {
public:
    virtual ~SocketDelegate() = default;
    virtual void onOpen(WebSocket*) = 0;
    virtual void onMessage(WebSocket*, const char* bytes, size_t length, bool isText) = 0;
    virtual void onClose(WebSocket*) = 0;
    virtual void onError(WebSocket*, int code) = 0;
};

// One connection at a time. Once it is deleted, also inside a call to its delegate, nothing more comes.
class WebSocket {
public:
    WebSocket();
    ~WebSocket();

    // Never calls back inside. After `silence` seconds without a word it asks whether the other end is there,
    // and after twice that time it ends; 0: it waits.
    bool open(SocketDelegate* delegate, const std::string& url, uint16_t silence = 0);
    void send(const std::string& text);  // nothing while it is not open
    void close();                        // `onClose` comes before it returns
    bool isOpen() const;

    static int connections();  // sockets that are opening or open

    struct Line;

private:
    std::shared_ptr<Line> line;
};

}  // namespace engine
