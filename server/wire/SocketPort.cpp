// The port for WebSockets. The path in a client's handshake selects a channel, such as the chat. From then
// on, the frames of this client go to the channel, and `SocketConnection` sends the channel's frames back.
#include "wire/SocketPort.h"

#include <algorithm>
#include <set>
#include <utility>

#include "wire/Network.h"

SocketPort::SocketPort(Service& service, Timers& timers, int maxPerChannel)
    : service(service), timers(timers), maxPerChannel(maxPerChannel) {}

int SocketPort::handle(lws* client, lws_callback_reasons event, const char* data, std::size_t length) {
    switch (event) {
        // These events belong to the handshake, which creates the connection.
        case LWS_CALLBACK_HTTP_CONFIRM_UPGRADE:
            return std::string_view(data) == "websocket" ? keepOpen : closeConnection;
        case LWS_CALLBACK_FILTER_PROTOCOL_CONNECTION:
            return openConnection(client) ? keepOpen : closeConnection;
        case LWS_CALLBACK_HTTP:
            return closeConnection;  // plain HTTP requests get no reply here and would wait forever
        default: break;
    }
    const auto found = connections.find(client);
    if (found == connections.end()) return keepOpen;
    return handleConnected(client, *found->second, event, data, length);
}

// Returns false if there is no such channel or if it is full.
bool SocketPort::openConnection(lws* client) {
    const std::string path = header(client, WSI_TOKEN_GET_URI);
    const auto channel = channels.find(path);
    if (channel == channels.end()) return false;
    // Counts the clients of all paths that lead to this channel.
    const auto isOnSameChannel = [&](const auto& other) { return &other.second->channel == channel->second; };
    if (std::ranges::count_if(connections, isOnSameChannel) >= maxPerChannel) return false;
    connections[client] =
        std::make_shared<SocketConnection>(client, path, *channel->second, timers, service.faults());
    return true;
}

int SocketPort::handleConnected(lws* client, SocketConnection& connection, lws_callback_reasons event,
                                const char* data, std::size_t length) {
    switch (event) {
        case LWS_CALLBACK_ESTABLISHED: connection.channel.enter(connection); return keepOpen;
        case LWS_CALLBACK_RECEIVE: return receive(client, connection, data, length);
        case LWS_CALLBACK_SERVER_WRITEABLE: return connection.writeNextFrame();
        case LWS_CALLBACK_CLOSED:
        case LWS_CALLBACK_WSI_DESTROY:  // the only event if the client disappears during the handshake
            connection.channel.leave(connection);  // even if `enter` was not called
            connections.erase(client);
            return keepOpen;
        default: return keepOpen;
    }
}

int SocketPort::receive(lws* client, SocketConnection& connection, const char* bytes, std::size_t length) {
    connection.incoming.append(bytes, length);
    if (connection.incoming.size() > maxMessageSize) return closeConnection;
    const bool isComplete = lws_is_final_fragment(client) && lws_remaining_packet_payload(client) == 0;
    if (!isComplete) return keepOpen;
    const std::string text = std::exchange(connection.incoming, {});
    service.noteReceived(connection.path(), text);
    if (!connection.isClosing()) connection.channel.receive(connection, text);
    return keepOpen;
}

void SocketPort::tick() {
    std::set<Channel*> all;  // each channel once, even if it has several paths
    for (const auto& [path, channel] : channels) all.insert(channel);
    for (Channel* channel : all) channel->tick();
}

void SocketPort::closeStalled() {
    for (const auto& [client, connection] : connections) {
        if (connection->isStalled()) closeSoon(client);
    }
}
