// The network thread of all WebSockets. It connects, sends and receives with the library libwebsockets, which
// calls `Network::handleEvent` for each event. The delegates of the sockets are called on the main thread.
#include "engine/net/SocketThread.h"

#include <thread>
#include <unordered_map>
#include <vector>

#include "engine/base/Log.h"
#include "engine/scene/Director.h"

namespace engine {
namespace {

constexpr size_t maxMessageBytes = 16 << 20;
constexpr int connectionFailed = 1;  // the error code for delegates

using Connection = SocketConnection;
using ConnectionPtr = std::shared_ptr<Connection>;

// Runs the call on the main thread, unless the socket has been closed or deleted by then.
template <class Call>
void callOnMainThread(const ConnectionPtr& connection, Call call) {
    Director::getInstance()->runOnMainThread([connection, call = std::move(call)] {
        if (connection->socket) call(*connection);
    });
}

// Called after a connection has ended. Also closes its socket, which calls the delegate's `onClose`.
void closeSocketOnMainThread(const ConnectionPtr& connection) {
    callOnMainThread(connection, [](Connection& c) { c.socket->close(); });
}

// The thread that handles all connections.
class Network {
public:
    static Network& instance() {
        static auto* network = new Network;  // never deleted, because its thread never ends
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
    lws_context* context = nullptr;
    std::mutex mutex;  // protects `newConnections`
    std::vector<ConnectionPtr> newConnections;
    // Only for the network thread. The library stores plain pointers, and this map finds their owners.
    std::unordered_map<Connection*, ConnectionPtr> connections;

    Network() {
        static lws_protocols protocols[2] = {};  // the second one marks the end of the list
        protocols[0].name = "pelmix";            // the library requires a name, but does not send it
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
            while (lws_service(context, 0) >= 0) {  // waits for events; the 0 has no effect
            }
        }).detach();
    }

    // --- Events. All functions from here on run on the network thread.

    // Called by the library. After an error or the end of a connection, no other event of this connection
    // follows.
    static int handleEvent(lws* handle, lws_callback_reasons reason, void* user, void* bytes, size_t length) {
        constexpr int carryOn = 0, closeConnection = -1;
        const lws_protocols* protocol = lws_get_protocol(handle);
        auto* self = static_cast<Network*>(const_cast<void*>(protocol ? protocol->user : nullptr));
        auto* connection = static_cast<Connection*>(user);
        if (!self) return carryOn;  // the event does not concern our connections
        switch (reason) {
            case LWS_CALLBACK_EVENT_WAIT_CANCELLED:  // by `wake`
                self->openNewConnections();
                self->requestWriting();
                break;
            case LWS_CALLBACK_CLIENT_ESTABLISHED: self->reportOpening(handle, connection); break;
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

    // --- Connecting

    void openNewConnections() {
        std::vector<ConnectionPtr> opened;
        {
            const std::lock_guard lock(mutex);
            opened.swap(newConnections);
        }
        for (const ConnectionPtr& connection : opened) {
            const SocketAddress& address = connection->address;
            lws_client_connect_info info{};
            info.context = context;
            info.address = address.host.c_str();
            info.host = info.origin = address.hostHeader.c_str();
            info.port = address.port;
            info.path = address.path.c_str();
            info.ssl_connection = address.isSecure ? LCCSCF_USE_SSL : 0;
            info.userdata = connection.get();
            info.pwsi = &connection->handle;
            // Must always be set, because the default policy closes silent connections after five minutes.
            info.retry_and_idle_policy = &connection->pingPolicy;
            connections[connection.get()] = connection;
            const bool hasFailed = !lws_client_connect_via_info(&info);
            if (hasFailed) reportFailure(connection.get());
        }
    }

    void reportOpening(lws* handle, Connection* connection) {
        connection->isOpen = true;
        callOnMainThread(connections.at(connection), [](Connection& c) { c.delegate->onOpen(c.socket); });
        // Triggers `sendNext`, which ends the connection if the game closed the socket while it was still
        // connecting.
        lws_callback_on_writable(handle);
    }

    // --- Sending and receiving

    // Asks the library to call `handleEvent` when a message can be sent.
    void requestWriting() {
        for (auto& [key, connection] : connections) {
            const std::lock_guard lock(connection->mutex);  // for `isClosing` and `messagesToSend`
            const bool hasWork = connection->isClosing || !connection->messagesToSend.empty();
            if (connection->handle && connection->isOpen && hasWork) {
                lws_callback_on_writable(connection->handle);
            }
        }
    }

    // Receives a message or a part of a large one. Returns false if the message is too long. The connection
    // is then closed, and the delegate only receives `onClose`.
    bool receive(lws* handle, Connection* connection, const char* bytes, size_t length) {
        std::string& message = connection->receivedPart;
        if (message.size() + length > maxMessageBytes) return false;
        message.append(bytes, length);
        const bool isComplete = lws_is_final_fragment(handle) && lws_remaining_packet_payload(handle) == 0;
        if (!isComplete) return true;
        callOnMainThread(connections.at(connection),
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
        // The library writes its header directly in front of the message, so the buffer needs room for it
        // there.
        std::string buffer = std::string(LWS_PRE, '\0') + connection.messagesToSend.front();
        connection.messagesToSend.pop_front();
        auto* message = reinterpret_cast<unsigned char*>(buffer.data()) + LWS_PRE;
        const size_t length = buffer.size() - LWS_PRE;
        if (lws_write(handle, message, length, LWS_WRITE_TEXT) < 0) return false;
        if (!connection.messagesToSend.empty() || connection.isClosing) lws_callback_on_writable(handle);
        return true;
    }

    // --- The end of a connection

    // Returns null if the connection has already ended.
    ConnectionPtr removeConnection(Connection* key) {
        const auto found = connections.find(key);
        if (found == connections.end()) return nullptr;
        ConnectionPtr connection = std::move(found->second);
        connections.erase(found);
        return connection;
    }

    // If a connection cannot be opened, the library may report that twice: with an event and with the result
    // of `lws_client_connect_via_info`. The second report has no effect.
    void reportFailure(Connection* key) {
        const ConnectionPtr connection = removeConnection(key);
        if (!connection) return;
        callOnMainThread(connection, [](Connection& c) { c.delegate->onError(c.socket, connectionFailed); });
        closeSocketOnMainThread(connection);
    }

    void reportClosing(Connection* key) {
        const ConnectionPtr connection = removeConnection(key);
        if (!connection) return;
        connection->isOpen = false;
        closeSocketOnMainThread(connection);
    }
};

}  // namespace

void SocketThread::connect(std::shared_ptr<SocketConnection> connection) {
    Network::instance().connect(std::move(connection));
}

void SocketThread::wake() {
    Network::instance().wake();
}

}  // namespace engine
