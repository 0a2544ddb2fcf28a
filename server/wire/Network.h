#pragma once

#include <libwebsockets.h>

#include <functional>
#include <string>

// Helpers for libwebsockets that both ports of the server use. The library represents a connection by an
// `lws*` and calls the server back for each event on it. The result of the callback says what happens next.

constexpr int keepOpen = 0, closeConnection = -1;

constexpr std::size_t maxMessageSize = 64 * 1024;  // of a request or frame that a client sends

// Asks for a callback as soon as the client can receive more. The server sends only in these callbacks.
// Returns the result for the current callback.
int writeWhenReady(lws* connection);
// Sends bytes to the client. Returns false if the connection is broken.
bool writeBytes(lws* connection, const std::string& bytes, lws_write_protocol protocol);
// Closes a connection after the current callback, even if the client has not read everything yet.
void closeSoon(lws* connection);
// Returns a header of a request, or "" if there is none.
std::string header(lws* connection, lws_token_indexes name);

// Runs an action and logs exceptions, because they must not reach libwebsockets. Returns false after an
// exception.
bool runSafely(const std::function<void()>& action);
