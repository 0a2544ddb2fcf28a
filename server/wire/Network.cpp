// Helpers for libwebsockets that both ports of the server use.
#include "wire/Network.h"

#include <algorithm>
#include <exception>

#include "store/Log.h"

int writeWhenReady(lws* connection) {
    return lws_callback_on_writable(connection) < 0 ? closeConnection : keepOpen;
}

bool writeBytes(lws* connection, const std::string& bytes, lws_write_protocol protocol) {
    // The library writes its own header into the `LWS_PRE` bytes before the content.
    std::string buffer = std::string(LWS_PRE, '\0') + bytes;
    auto* content = reinterpret_cast<unsigned char*>(buffer.data()) + LWS_PRE;
    return lws_write(connection, content, bytes.size(), protocol) >= 0;
}

void closeSoon(lws* connection) {
    lws_set_timeout(connection, PENDING_TIMEOUT_CLOSE_SEND, LWS_TO_KILL_ASYNC);
}

std::string header(lws* connection, lws_token_indexes name) {
    const int length = std::max(0, lws_hdr_total_length(connection, name));
    std::string value(static_cast<std::size_t>(length) + 1, '\0');  // the library adds a NUL
    const int copied = lws_hdr_copy(connection, value.data(), static_cast<int>(value.size()), name);
    value.resize(static_cast<std::size_t>(std::max(0, copied)));
    return value;
}

bool runSafely(const std::function<void()>& action) {
    try {
        action();
        return true;
    } catch (const std::exception& error) {
        writeLog(error.what());
        return false;
    }
}
