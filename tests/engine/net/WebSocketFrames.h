#pragma once

#include <string>

// The server's side of the WebSocket protocol (RFC 6455). A message is sent in one or several frames.

enum class FrameKind { Continuation = 0, Text = 1, Binary = 2, Ping = 9 };
enum class FramePosition { Last, MoreFollow };  // whether more frames of the message follow

// Replies to the request with which a client opens a WebSocket.
void acceptWebSocket(int socket, const std::string& request);

std::string makeFrame(FrameKind kind, const std::string& payload, FramePosition = FramePosition::Last);
FrameKind kindOf(const std::string& frame);
