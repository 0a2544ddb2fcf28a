#pragma once

// Timeouts of connections, in seconds. They close unused connections, so that other players can always
// connect. A WebSocket has no timeout as long as its client responds, because players may read the chat for
// hours.
namespace timeouts {

constexpr int requestHeader = 10;
constexpr int requestBody = 20;
constexpr int unreadData = 120;  // while the client does not read what the server sends
constexpr int betweenRequests = 60;
constexpr int duelRequest = 10;  // from connecting to the WebSocket for duels until the request for a duel

// TCP keep-alive. After two minutes, it detects clients that have disappeared without closing the connection.
constexpr int keepAliveIdle = 60, keepAliveProbes = 3, keepAliveInterval = 20;

// WebSocket pings. The long timeout gives players time to reconnect after losing their network for a moment.
constexpr int pingInterval = 300, pong = 120;

}  // namespace timeouts
