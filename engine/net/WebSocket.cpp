#include "engine/net/WebSocket.h"

#include <libwebsockets.h>

#include <atomic>
#include <deque>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <vector>

#include "engine/base/Log.h"
#include "engine/scene/Director.h"

namespace engine {
namespace {

constexpr size_t maxMessageBytes = 16 << 20;
constexpr int connectionFailed = 1;  // the error code for delegates

std::atomic<int> connectionCount{0};

struct Address {
    std::string host;  // as in the URL; IPv6 addresses have brackets around them
    std::string name;  // the host without brackets
    std::string path;
    int port = 80;
    bool isSecure = false;
};

bool parseUrl(const std::string& url, Address& address) {
    size_t start = url.find("://");
    const std::string scheme = url.substr(0, start);
    if (start == std::string::npos || (scheme != "ws" && scheme != "wss")) return false;
    address.isSecure = scheme == "wss";
    start += 3;
    const size_t slash = std::min(url.find('/', start), url.size());
    address.path = slash < url.size() ? url.substr(slash) : "/";
    address.host = url.substr(start, slash - start);
    address.port = address.isSecure ? 443 : 80;
    // The port follows the last colon, unless that colon is inside the brackets of an IPv6 address.
    const size_t colon = address.host.rfind(':');
    const bool hasPort = colon != std::string::npos && address.host.find(']', colon) == std::string::npos;
    if (hasPort) {
        address.port = std::atoi(address.host.c_str() + colon + 1);
        address.host.resize(colon);
    }
    const bool isBracketed = address.host.starts_with('[') && address.host.ends_with(']');
    address.name = isBracketed ? address.host.substr(1, address.host.size() - 2) : address.host;
    return !address.host.empty() && address.port > 0 && address.port < 65536;
}

}  // namespace

// A connection, which is shared by the main thread and the network thread.
struct WebSocket::Connection {
    // --- For the main thread
    WebSocket* socket = nullptr;  // null once the connection has ended or its socket was deleted
    SocketDelegate* delegate = nullptr;

    // --- For both threads
    std::atomic<bool> isOpen{false};
    Address address;
    lws_retry_bo_t pingPolicy{};
    std::mutex mutex;  // protects the next two members
    std::deque<std::string> messagesToSend;
    bool isClosing = false;

    // --- For the network thread
    lws* handle = nullptr;
    std::string receivedPart;  // of a message that has not arrived completely

    Connection() { ++connectionCount; }
    ~Connection() { --connectionCount; }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;
};

namespace {

using Connection = WebSocket::Connection;
using ConnectionPtr = std::shared_ptr<Connection>;

// Runs the call on the main thread, unless the socket has been closed or deleted by then.
template <class Call>
void callOnMainThread(const ConnectionPtr& connection, Call call) {
    Director::getInstance()->runOnMainThread([connection, call] {
        if (connection->socket) call(*connection);
    });
}

void closeOnMainThread(const ConnectionPtr& connection) {
    callOnMainThread(connection, [](Connection& c) { c.socket->close(); });
}

// The thread that handles all connections. All functions below "Network thread" run on it.
class Network {
public:
    static Network& instance() {
        static auto* network = new Network;
        return *network;
    }

    void connect(ConnectionPtr connection) {
        {
            const std::lock_guard lock(mutex);
            newConnections.push_back(std::move(connection));
        }
        wake();
    }

    // Makes the network thread look for new connections and messages.
    void wake() { lws_cancel_service(context); }

private:
    Network() {
        static lws_protocols protocols[2] = {};  // the second one marks the end of the list
        protocols[0].name = "pelmix";            // required, but not sent
        protocols[0].callback = handleEvent;
        protocols[0].rx_buffer_size = 64 << 10;
        protocols[0].user = this;
        lws_set_log_level(LLL_ERR, [](int, const char* line) { log("websocket: %s", line); });
        lws_context_creation_info info{};
        info.port = CONTEXT_PORT_NO_LISTEN;
        info.protocols = protocols;
        info.options = LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT;
        info.http_proxy_address = ":0";  // ignores the proxy that the environment may set
        context = lws_create_context(&info);
        std::thread([this] {
            while (lws_service(context, 0) >= 0) {  // ignores the 0 and waits for events
            }
        }).detach();
    }

    // --- Network thread

    void openNewConnections() {
        std::vector<ConnectionPtr> opened;
        {
            const std::lock_guard lock(mutex);
            opened.swap(newConnections);
        }
        for (const ConnectionPtr& connection : opened) {
            const Address& address = connection->address;
            lws_client_connect_info info{};
            info.context = context;
            info.address = address.name.c_str();
            info.host = info.origin = address.host.c_str();
            info.port = address.port;
            info.path = address.path.c_str();
            info.ssl_connection = address.isSecure ? LCCSCF_USE_SSL : 0;
            info.userdata = connection.get();
            info.pwsi = &connection->handle;
            // Must always be set, because the default policy closes silent connections after five minutes.
            info.retry_and_idle_policy = &connection->pingPolicy;
            connections[connection.get()] = connection;
            const bool hasFailed = !lws_client_connect_via_info(&info);
            if (hasFailed) reportFailure(connection.get());  // no effect if `handleEvent` has reported it
        }
    }

    // Asks the library to call `handleEvent` when a message can be sent.
    void requestWriting() {
        for (auto& [key, connection] : connections) {
            const std::lock_guard lock(connection->mutex);
            const bool hasWork = connection->isClosing || !connection->messagesToSend.empty();
            if (connection->handle && connection->isOpen && hasWork) {
                lws_callback_on_writable(connection->handle);
            }
        }
    }

    // Returns null if the connection has ended already.
    ConnectionPtr removeConnection(Connection* key) {
        const auto found = connections.find(key);
        if (found == connections.end()) return nullptr;
        ConnectionPtr connection = std::move(found->second);
        connections.erase(found);
        return connection;
    }

    void reportFailure(Connection* key) {
        const ConnectionPtr connection = removeConnection(key);
        if (!connection) return;
        callOnMainThread(connection, [](Connection& c) { c.delegate->onError(c.socket, connectionFailed); });
        closeOnMainThread(connection);
    }

    void reportClosing(Connection* key) {
        const ConnectionPtr connection = removeConnection(key);
        if (!connection) return;
        connection->isOpen = false;
        closeOnMainThread(connection);
    }

    // Large messages arrive in several parts. Returns false if the message is too long; then the connection
    // has to be closed.
    bool receive(lws* handle, Connection* connection, const char* bytes, size_t length) {
        std::string& message = connection->receivedPart;
        if (message.size() + length > maxMessageBytes) return false;
        message.append(bytes, length);
        const bool isComplete = lws_is_final_fragment(handle) && lws_remaining_packet_payload(handle) == 0;
        if (!isComplete) return true;
        callOnMainThread(connections[connection],
                         [text = std::move(message), isText = !lws_frame_is_binary(handle)](Connection& c) {
                             c.delegate->onMessage(c.socket, text.data(), text.size(), isText);
                         });
        message.clear();
        return true;
    }

    // Sends the next message. Returns false if the connection has to be closed.
    bool sendNext(lws* handle, Connection& connection) {
        const std::lock_guard lock(connection.mutex);
        if (connection.messagesToSend.empty()) return !connection.isClosing;
        // The library needs some free bytes before the message.
        std::string buffer = std::string(LWS_PRE, '\0') + connection.messagesToSend.front();
        connection.messagesToSend.pop_front();
        auto* message = reinterpret_cast<unsigned char*>(buffer.data()) + LWS_PRE;
        const size_t length = buffer.size() - LWS_PRE;
        if (lws_write(handle, message, length, LWS_WRITE_TEXT) < 0) return false;
        if (!connection.messagesToSend.empty() || connection.isClosing) lws_callback_on_writable(handle);
        return true;
    }

    // Called by the library.
    static int handleEvent(lws* handle, lws_callback_reasons reason, void* user, void* bytes, size_t length) {
        constexpr int carryOn = 0, closeConnection = -1;
        const lws_protocols* protocol = lws_get_protocol(handle);
        auto* self = static_cast<Network*>(const_cast<void*>(protocol ? protocol->user : nullptr));
        auto* connection = static_cast<Connection*>(user);
        if (!self) return carryOn;
        switch (reason) {
            case LWS_CALLBACK_EVENT_WAIT_CANCELLED:  // by `wake`
                self->openNewConnections();
                self->requestWriting();
                break;
            case LWS_CALLBACK_CLIENT_ESTABLISHED:
                connection->isOpen = true;
                callOnMainThread(self->connections[connection],
                                 [](Connection& c) { c.delegate->onOpen(c.socket); });
                lws_callback_on_writable(handle);
                break;
            case LWS_CALLBACK_CLIENT_RECEIVE:
                return self->receive(handle, connection, static_cast<const char*>(bytes), length)
                           ? carryOn
                           : closeConnection;
            case LWS_CALLBACK_CLIENT_WRITEABLE:
                return self->sendNext(handle, *connection) ? carryOn : closeConnection;
            case LWS_CALLBACK_CLIENT_CONNECTION_ERROR: self->reportFailure(connection); break;
            case LWS_CALLBACK_CLIENT_CLOSED: self->reportClosing(connection); break;
            default: break;
        }
        return carryOn;
    }

    lws_context* context = nullptr;
    std::mutex mutex;  // protects `newConnections`
    std::vector<ConnectionPtr> newConnections;
    std::unordered_map<Connection*, ConnectionPtr> connections;  // only for the network thread
};

}  // namespace

WebSocket::WebSocket() = default;

WebSocket::~WebSocket() {
    if (connection) disconnect();
}

bool WebSocket::open(SocketDelegate* delegate, const std::string& url, uint16_t pingSeconds) {
    Address address;
    if (connection || !delegate || !parseUrl(url, address)) return false;
    connection = std::make_shared<Connection>();
    connection->socket = this;
    connection->delegate = delegate;
    connection->address = address;
    connection->pingPolicy.secs_since_valid_ping = pingSeconds;
    connection->pingPolicy.secs_since_valid_hangup = static_cast<uint16_t>(2 * pingSeconds);
    Network::instance().connect(connection);
    return true;
}

void WebSocket::send(const std::string& text) {
    if (!isOpen()) return;
    {
        const std::lock_guard lock(connection->mutex);
        connection->messagesToSend.push_back(text);
    }
    Network::instance().wake();
}

void WebSocket::close() {
    if (!connection) return;
    SocketDelegate* delegate = connection->delegate;
    disconnect();
    delegate->onClose(this);  // may delete this socket or open a new connection
}

// Separates the connection from this socket. The network thread closes it after it has sent all messages.
void WebSocket::disconnect() {
    {
        const std::lock_guard lock(connection->mutex);
        connection->isClosing = true;
    }
    Network::instance().wake();
    connection->socket = nullptr;
    connection = nullptr;
}

bool WebSocket::isOpen() const {
    return connection && connection->isOpen;
}

int WebSocket::connections() {
    return connectionCount;
}

}  // namespace engine
