#include "wire/SocketPort.h"

#include <algorithm>
#include <deque>
#include <set>
#include <utility>

#include "wire/Network.h"
#include "wire/Timeouts.h"

namespace {

// How many bytes may wait for one client. A phone that sleeps while the chat is open stops reading, but its
// connection still looks alive.
constexpr std::size_t maxUnread = 256 * 1024;

}  // namespace

// A client of a channel. Frames wait in a queue until the client can receive them.
struct SocketPort::Connection : Peer {
    Connection(SocketPort& port, lws* client, std::string path, Channel& channel)
        : port(port), client(client), channelPath(std::move(path)), channel(channel) {}

    const std::string& path() const override { return channelPath; }
    void send(const std::string& text, const std::string& kind) override;
    void close() override;

    void enqueue(const std::string& frame);
    void enqueueLater(const std::string& frame, double delay);
    std::string takeNextFrame();
    bool isStalled() const;

    SocketPort& port;
    lws* client;
    const std::string channelPath;
    Channel& channel;
    std::string incoming;  // the first parts of a frame that has not arrived completely
    std::deque<std::string> outgoing;
    std::size_t unreadBytes = 0;  // the size of all outgoing frames
    bool isClosing = false;       // the connection closes after the last outgoing frame
    double lastProgress = 0;      // when the client last read something or had nothing to read
};

// Tests can order errors for single frames. Without such an order, the frame is sent once and unchanged.
void SocketPort::Connection::send(const std::string& text, const std::string& kind) {
    const Delivery delivery = Faults::apply(port.service.faults().take(kind), [&] { return text; });
    if (delivery.isDropped) return;
    if (delivery.isClosed) return close();
    const std::string frame = delivery.text.substr(0, delivery.bytes);
    for (int i = 0; i < delivery.times; ++i) {
        if (delivery.delay > 0) {
            enqueueLater(frame, delivery.delay);
        } else {
            enqueue(frame);
        }
    }
}

void SocketPort::Connection::close() {
    if (!isClosing && outgoing.empty()) lastProgress = port.timers.now();
    isClosing = true;
    writeWhenReady(client);
}

void SocketPort::Connection::enqueue(const std::string& frame) {
    if (outgoing.empty()) lastProgress = port.timers.now();
    outgoing.push_back(frame);
    unreadBytes += frame.size();
    writeWhenReady(client);
    if (unreadBytes > maxUnread) abandon(client);
}

void SocketPort::Connection::enqueueLater(const std::string& frame, double delay) {
    port.timers.after(delay, [&port = port, client = client, self = this, frame] {
        const auto found = port.connections.find(client);
        const bool isStillOpen = found != port.connections.end() && found->second.get() == self;
        if (isStillOpen) self->enqueue(frame);
    });
}

std::string SocketPort::Connection::takeNextFrame() {
    std::string frame = std::move(outgoing.front());
    outgoing.pop_front();
    unreadBytes -= frame.size();
    lastProgress = port.timers.now();
    return frame;
}

bool SocketPort::Connection::isStalled() const {
    const bool isWaitingForClient = isClosing || !outgoing.empty();
    return isWaitingForClient && port.timers.now() - lastProgress > timeouts::unreadData;
}

SocketPort::SocketPort(Service& service, Timers& timers, int maxPerChannel)
    : service(service), timers(timers), maxPerChannel(maxPerChannel) {}

SocketPort::~SocketPort() = default;

void SocketPort::tick() {
    std::set<Channel*> all;  // each channel once, even if it has several paths
    for (const auto& [path, channel] : channels) all.insert(channel);
    for (Channel* channel : all) channel->tick();
}

void SocketPort::closeStalled() {
    for (const auto& [client, connection] : connections) {
        if (connection->isStalled()) abandon(client);
    }
}

int SocketPort::handle(lws* client, lws_callback_reasons event, const char* data, std::size_t length) {
    // These events belong to the handshake, which creates the connection.
    if (event == LWS_CALLBACK_HTTP_CONFIRM_UPGRADE)
        return std::string_view(data) == "websocket" ? keepOpen : closeConnection;
    if (event == LWS_CALLBACK_FILTER_PROTOCOL_CONNECTION)
        return openConnection(client) ? keepOpen : closeConnection;
    if (event == LWS_CALLBACK_HTTP) return closeConnection;  // plain HTTP requests would wait forever
    const auto found = connections.find(client);
    if (found == connections.end()) return keepOpen;
    Connection& connection = *found->second;
    switch (event) {
        case LWS_CALLBACK_ESTABLISHED: connection.channel.enter(connection); return keepOpen;
        case LWS_CALLBACK_RECEIVE: return receive(connection, data, length);
        case LWS_CALLBACK_SERVER_WRITEABLE: return writeNextFrame(connection);
        case LWS_CALLBACK_CLOSED:
        case LWS_CALLBACK_WSI_DESTROY:  // if the client disappears during the handshake
            connection.channel.leave(connection);
            connections.erase(found);
            return keepOpen;
        default: return keepOpen;
    }
}

// Returns false if there is no such channel or if it is full.
bool SocketPort::openConnection(lws* client) {
    const std::string path = header(client, WSI_TOKEN_GET_URI);
    const auto channel = channels.find(path);
    if (channel == channels.end()) return false;
    const auto isOnSameChannel = [&](const auto& other) { return &other.second->channel == channel->second; };
    if (std::ranges::count_if(connections, isOnSameChannel) >= maxPerChannel) return false;
    connections[client] = std::make_unique<Connection>(*this, client, path, *channel->second);
    return true;
}

int SocketPort::receive(Connection& connection, const char* bytes, std::size_t length) {
    connection.incoming.append(bytes, length);
    if (connection.incoming.size() > maxMessageSize) return closeConnection;
    const bool isComplete =
        lws_is_final_fragment(connection.client) && lws_remaining_packet_payload(connection.client) == 0;
    if (!isComplete) return keepOpen;
    const std::string text = std::exchange(connection.incoming, {});
    service.noteReceived(connection.path(), text);
    if (!connection.isClosing) connection.channel.receive(connection, text);
    return keepOpen;
}

int SocketPort::writeNextFrame(Connection& connection) {
    if (connection.outgoing.empty()) return connection.isClosing ? closeConnection : keepOpen;
    const std::string frame = connection.takeNextFrame();
    std::string buffer = std::string(LWS_PRE, '\0') + frame;  // the library uses the space in front
    auto* bytes = reinterpret_cast<unsigned char*>(buffer.data()) + LWS_PRE;
    if (lws_write(connection.client, bytes, frame.size(), LWS_WRITE_TEXT) < 0) return closeConnection;
    if (!connection.outgoing.empty() || connection.isClosing) writeWhenReady(connection.client);
    return keepOpen;
}
