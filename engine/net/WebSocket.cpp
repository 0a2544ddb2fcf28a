#include "engine/net/WebSocket.h"

#include <libwebsockets.h>

#include <atomic>
#include <deque>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/Log.h"
#include "engine/scene/Director.h"

namespace engine {
namespace {

constexpr size_t largestMessage = 16 << 20;

std::atomic<int> present{0};

struct Address {
    std::string host, path;
    std::string name;  // the host without the brackets around an address of IPv6
    int port = 80;
    bool secure = false;
};

bool readAddress(const std::string& url, Address& address) {
    size_t start = url.find("://");
    std::string scheme = url.substr(0, start);
    if (start == std::string::npos || (scheme != "ws" && scheme != "wss")) return false;
    address.secure = scheme == "wss";
    start += 3;
    size_t slash = std::min(url.find('/', start), url.size());
    address.path = slash < url.size() ? url.substr(slash) : "/";
    address.host = url.substr(start, slash - start);
    address.port = address.secure ? 443 : 80;
    size_t colon = address.host.rfind(':');
    if (colon != std::string::npos && address.host.find(']', colon) == std::string::npos) {
        address.port = std::atoi(address.host.c_str() + colon + 1);
        address.host.resize(colon);
    }
    const bool isBracketed = address.host.starts_with('[') && address.host.ends_with(']');
    address.name = isBracketed ? address.host.substr(1, address.host.size() - 2) : address.host;
    return !address.host.empty() && address.port > 0 && address.port < 65536;
}

}  // namespace

// One connection as its two threads see it. `socket` and `delegate` belong to the main thread, which clears
// them when nothing more may come; `connection` and `received` belong to the network thread.
struct WebSocket::Line {
    WebSocket* socket = nullptr;
    SocketDelegate* delegate = nullptr;
    std::atomic<bool> isOpen{false};
    Address address;
    lws_retry_bo_t patience{};

    std::mutex guard;
    std::deque<std::string> toSend;
    bool closing = false;

    lws* connection = nullptr;
    std::string received;

    Line() { ++present; }
    ~Line() { --present; }
    Line(const Line&) = delete;
    Line& operator=(const Line&) = delete;

    // The socket is free for another connection before it hears of the end, and may be deleted in the call.
    void end() {
        WebSocket* left = std::exchange(socket, nullptr);
        left->line = nullptr;
        if (delegate) delegate->onClose(left);
    }
};

namespace {

using LinePtr = std::shared_ptr<WebSocket::Line>;

// Tells the delegate on the main thread, unless the socket was closed or deleted meanwhile.
template <class Call>
void tell(const LinePtr& line, Call call) {
    Director::getInstance()->runOnMainThread([line, call] {
        if (line->socket && line->delegate) call(*line);
    });
}

void tellClosed(const LinePtr& line) {
    tell(line, [](WebSocket::Line& l) { l.end(); });
}

// The thread on which all connections live.
class Network {
public:
    static Network& instance() {
        static auto* network = new Network;
        return *network;
    }

    void connect(LinePtr line) {
        {
            std::lock_guard lock(guard);
            opening.push_back(std::move(line));
        }
        lws_cancel_service(context);
    }
    void wake() { lws_cancel_service(context); }

private:
    Network() {
        static const lws_protocols protocols[] = {{"pelmix", answer, 0, 64 << 10, 0, this, 0}, {}};
        lws_set_log_level(LLL_ERR, [](int, const char* line) { log("websocket: %s", line); });
        lws_context_creation_info info{};
        info.port = CONTEXT_PORT_NO_LISTEN;
        info.protocols = protocols;
        info.options = LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT;
        info.http_proxy_address = ":0";  // none, whatever the environment names
        context = lws_create_context(&info);
        std::thread([this] {
            while (lws_service(context, 0) >= 0) {
            }
        }).detach();
    }

    void openWaiting() {
        std::vector<LinePtr> lines;
        {
            std::lock_guard lock(guard);
            lines.swap(opening);
        }
        for (const LinePtr& line : lines) {
            lws_client_connect_info info{};
            info.context = context;
            info.address = line->address.name.c_str();
            info.host = info.origin = line->address.host.c_str();
            info.port = line->address.port;
            info.path = line->address.path.c_str();
            info.ssl_connection = line->address.secure ? LCCSCF_USE_SSL : 0;
            info.userdata = line.get();
            info.pwsi = &line->connection;
            // Always: the library's own policy ends a line that is gone when it asks, once in five minutes.
            info.retry_and_idle_policy = &line->patience;
            alive[line.get()] = line;
            // Where it fails at once the connection's own callback may have told so already.
            if (!lws_client_connect_via_info(&info) && alive.count(line.get())) fail(line.get());
        }
    }

    void askToWrite() {
        for (auto& [key, line] : alive) {
            std::lock_guard lock(line->guard);
            if (line->connection && line->isOpen && (line->closing || !line->toSend.empty())) {
                lws_callback_on_writable(line->connection);
            }
        }
    }

    void fail(WebSocket::Line* key) {
        LinePtr line = alive[key];
        alive.erase(key);
        tell(line, [](WebSocket::Line& l) { l.delegate->onError(l.socket, 1); });
        tellClosed(line);
    }

    void close(WebSocket::Line* key) {
        auto found = alive.find(key);
        if (found == alive.end()) return;
        LinePtr line = found->second;
        alive.erase(found);
        line->isOpen = false;
        tellClosed(line);
    }

    // False when the connection is to end: a message is whole or does not come.
    bool receive(lws* connection, WebSocket::Line* key, const char* bytes, size_t length) {
        WebSocket::Line& line = *key;
        if (line.received.size() + length > largestMessage) return false;
        line.received.append(bytes, length);
        if (!lws_is_final_fragment(connection) || lws_remaining_packet_payload(connection) > 0) return true;
        tell(alive[key], [message = std::move(line.received),
                          isText = !lws_frame_is_binary(connection)](WebSocket::Line& l) {
            l.delegate->onMessage(l.socket, message.data(), message.size(), isText);
        });
        line.received.clear();
        return true;
    }

    // Sends one text; true when the connection is to end.
    bool write(lws* connection, WebSocket::Line& line) {
        std::lock_guard lock(line.guard);
        if (line.toSend.empty()) return line.closing;
        std::string text = std::string(LWS_PRE, '\0') + line.toSend.front();
        line.toSend.pop_front();
        size_t length = text.size() - LWS_PRE;
        auto* start = reinterpret_cast<unsigned char*>(text.data()) + LWS_PRE;
        if (lws_write(connection, start, length, LWS_WRITE_TEXT) < 0) return true;
        if (!line.toSend.empty() || line.closing) lws_callback_on_writable(connection);
        return false;
    }

    static int answer(lws* connection, lws_callback_reasons reason, void* user, void* bytes, size_t length) {
        auto* self = static_cast<Network*>(
            const_cast<void*>(lws_get_protocol(connection) ? lws_get_protocol(connection)->user : nullptr));
        auto* line = static_cast<WebSocket::Line*>(user);
        if (!self) return 0;
        switch (reason) {
            case LWS_CALLBACK_EVENT_WAIT_CANCELLED:
                self->openWaiting();
                self->askToWrite();
                break;
            case LWS_CALLBACK_CLIENT_ESTABLISHED:
                line->isOpen = true;
                tell(self->alive[line], [](WebSocket::Line& l) { l.delegate->onOpen(l.socket); });
                lws_callback_on_writable(connection);
                break;
            case LWS_CALLBACK_CLIENT_RECEIVE:
                return self->receive(connection, line, static_cast<const char*>(bytes), length) ? 0 : -1;
            case LWS_CALLBACK_CLIENT_WRITEABLE: return self->write(connection, *line) ? -1 : 0;
            case LWS_CALLBACK_CLIENT_CONNECTION_ERROR:
                if (line && self->alive.count(line)) self->fail(line);
                break;
            case LWS_CALLBACK_CLIENT_CLOSED: self->close(line); break;
            default: break;
        }
        return 0;
    }

    lws_context* context = nullptr;
    std::mutex guard;
    std::vector<LinePtr> opening;
    std::unordered_map<WebSocket::Line*, LinePtr> alive;  // of the network thread
};

}  // namespace

WebSocket::WebSocket() = default;

WebSocket::~WebSocket() {
    if (!line) return;
    line->delegate = nullptr;
    close();
}

bool WebSocket::open(SocketDelegate* delegate, const std::string& url, uint16_t silence) {
    Address address;
    if (line || !delegate || !readAddress(url, address)) return false;
    line = std::make_shared<Line>();
    line->socket = this;
    line->delegate = delegate;
    line->address = address;
    line->patience.secs_since_valid_ping = silence;
    line->patience.secs_since_valid_hangup = static_cast<uint16_t>(2 * silence);
    Network::instance().connect(line);
    return true;
}

void WebSocket::send(const std::string& text) {
    if (!isOpen()) return;
    {
        std::lock_guard lock(line->guard);
        line->toSend.push_back(text);
    }
    Network::instance().wake();
}

void WebSocket::close() {
    if (!line) return;
    LinePtr left = line;
    {
        std::lock_guard lock(left->guard);
        left->closing = true;
    }
    Network::instance().wake();
    left->end();
}

bool WebSocket::isOpen() const {
    return line && line->isOpen;
}

int WebSocket::connections() {
    return present;
}

}  // namespace engine
