// A WebSocket client for the main thread. The network thread in SocketThread.cpp does the actual work.
#include "engine/net/WebSocket.h"

#include "engine/net/SocketThread.h"

namespace engine {

WebSocket::WebSocket() = default;

WebSocket::~WebSocket() {
    if (connection) disconnect();
}

bool WebSocket::open(SocketDelegate* delegate, const std::string& url, uint16_t pingSeconds) {
    const auto address = SocketAddress::parse(url);
    if (connection || !delegate || !address) return false;
    connection = std::make_shared<SocketConnection>();
    connection->socket = this;
    connection->delegate = delegate;
    connection->address = *address;
    connection->pingPolicy.secs_since_valid_ping = pingSeconds;
    connection->pingPolicy.secs_since_valid_hangup = static_cast<uint16_t>(2 * pingSeconds);
    SocketThread::connect(connection);
    return true;
}

void WebSocket::send(const std::string& text) {
    if (!isOpen()) return;
    {
        const std::lock_guard lock(connection->mutex);
        connection->messagesToSend.push_back(text);
    }
    SocketThread::wake();
}

void WebSocket::close() {
    if (!connection) return;
    SocketDelegate* delegate = connection->delegate;
    disconnect();
    delegate->onClose(this);  // may delete this socket or open a new connection
}

// Separates the connection from this socket. The network thread closes the connection after it has sent all
// messages.
void WebSocket::disconnect() {
    {
        const std::lock_guard lock(connection->mutex);
        connection->isClosing = true;
    }
    SocketThread::wake();
    connection->socket = nullptr;  // only the main thread uses this member, so it needs no lock
    connection = nullptr;
}

bool WebSocket::isOpen() const {
    return connection && connection->isOpen;  // atomic, because the network thread sets it
}

int WebSocket::connections() {
    return SocketConnection::count;
}

}  // namespace engine
