#include "engine/net/Curl.h"

#include <poll.h>

#include <cstdlib>
#include <mutex>
#include <vector>

namespace engine {
namespace {

struct UnusedHandle {
    CURL* handle;
    curl_socket_t socket;  // of its open connection; some versions of libcurl forget it after a reset
};

struct UnusedHandles {
    std::mutex mutex;
    std::vector<UnusedHandle> handles;
};

UnusedHandles& unused() {
    static auto* all = new UnusedHandles;
    return *all;
}

// Whether the connection is open and the server has not sent anything unexpected. If it has, it has either
// closed the connection or sent one reply too many, which the next request would mistake for its own.
bool isReusable(curl_socket_t socket) {
    pollfd events{socket, POLLIN, 0};
    return socket != CURL_SOCKET_BAD && poll(&events, 1, 0) == 0;
}

// Returns null if there is no handle with a usable connection. Other handles are deleted, because reusing
// them would save nothing. The connection may lead to another server than the next request. That is rare, and
// libcurl then opens a new connection.
CURL* takeUnusedHandle() {
    const std::lock_guard lock(unused().mutex);
    while (!unused().handles.empty()) {
        const auto [handle, socket] = unused().handles.back();
        unused().handles.pop_back();
        if (isReusable(socket)) return handle;
        curl_easy_cleanup(handle);
    }
    return nullptr;
}

}  // namespace

void Curl::prepare() {
    [[maybe_unused]] static const CURLcode result = curl_global_init(CURL_GLOBAL_DEFAULT);  // runs only once
}

Curl::Curl(const std::string& url) : handle(nullptr) {
    prepare();
    handle = takeUnusedHandle();
    if (!handle) handle = curl_easy_init();
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle, CURLOPT_PROXY, "");  // ignores the proxy that the environment may set
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, 10L);
    curl_easy_setopt(handle, CURLOPT_MAXAGE_CONN, 30L);  // most servers close idle connections later
    // OpenSSL, which the WebSockets use, reads this variable by itself. Both should trust the same
    // certificates.
    if (const char* certificates = std::getenv("SSL_CERT_FILE"); certificates && *certificates)
        curl_easy_setopt(handle, CURLOPT_CAINFO, certificates);
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
}

Curl::~Curl() {
    curl_socket_t socket = CURL_SOCKET_BAD;
    curl_easy_getinfo(handle, CURLINFO_ACTIVESOCKET, &socket);
    curl_easy_reset(handle);  // resets the options, but keeps the connection open
    const std::lock_guard lock(unused().mutex);
    unused().handles.push_back({handle, socket});
}

}  // namespace engine
