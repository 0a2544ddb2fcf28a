#pragma once

#include <libwebsockets.h>

#include <atomic>
#include <deque>
#include <memory>
#include <mutex>
#include <string>

#include "engine/net/SocketAddress.h"
#include "engine/net/WebSocket.h"

namespace engine {

// A connection, which is shared by the main thread and the network thread.
struct SocketConnection {
    // --- Set before the connection is passed to the network thread, then constant
    SocketAddress address;
    lws_retry_bo_t pingPolicy{};

    // --- For the main thread
    WebSocket* socket = nullptr;  // null once the connection has ended or its socket was deleted
    SocketDelegate* delegate = nullptr;

    // --- For both threads
    std::atomic<bool> isOpen{false};
    std::mutex mutex;  // protects the next two members
    std::deque<std::string> messagesToSend;
    bool isClosing = false;

    // --- For the network thread
    lws* handle = nullptr;
    std::string receivedPart;  // of a message that has not arrived completely

    static inline std::atomic<int> count{0};
    SocketConnection() { ++count; }
    ~SocketConnection() { --count; }
    SocketConnection(const SocketConnection&) = delete;
    SocketConnection& operator=(const SocketConnection&) = delete;
};

// These functions pass work to the thread that handles all connections. The thread starts with the first
// call.
class SocketThread {
public:
    static void connect(std::shared_ptr<SocketConnection>);
    static void wake();  // must be called after `messagesToSend` or `isClosing` has changed
};

}  // namespace engine
