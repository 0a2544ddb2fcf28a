// Wraps libcurl. Each request uses one handle. Afterwards, the handle goes to a pool with its open
// connection, so that later requests do not have to connect again.
#include "engine/net/Curl.h"

#include <poll.h>

#include <cstdlib>
#include <mutex>
#include <vector>

namespace engine {
namespace {

// True if the connection is open and no unexpected data has arrived. Such data means that the server has
// closed the connection, or has sent an extra reply, which the next request would mistake for its own.
bool isReusable(curl_socket_t socket) {
    pollfd events{socket, POLLIN, 0};
    return socket != CURL_SOCKET_BAD && poll(&events, 1, 0) == 0;
}

// Handles with open connections that are not in use.
class Pool {
public:
    // Returns a handle with a usable connection, or null. Deletes handles without one, because reusing them
    // would save nothing. If the connection belongs to a different server than the next request, libcurl
    // opens a new one.
    CURL* take() {
        const std::lock_guard lock(mutex);
        while (!entries.empty()) {
            const auto [handle, socket] = entries.back();
            entries.pop_back();
            if (isReusable(socket)) return handle;
            curl_easy_cleanup(handle);
        }
        return nullptr;
    }

    void put(CURL* handle) {
        // Get the socket first. Some versions of libcurl forget it when they reset the options, although the
        // connection stays open.
        curl_socket_t socket = CURL_SOCKET_BAD;
        curl_easy_getinfo(handle, CURLINFO_ACTIVESOCKET, &socket);
        curl_easy_reset(handle);
        const std::lock_guard lock(mutex);
        entries.push_back({handle, socket});
    }

private:
    struct Entry {
        CURL* handle;
        curl_socket_t socket;  // of its connection
    };
    std::mutex mutex;
    std::vector<Entry> entries;
};

Pool& pool() {
    static auto* all = new Pool;  // never deleted, because other threads may use it at exit
    return *all;
}

}  // namespace

// Initialises the library. The first call must come from the main thread.
void Curl::prepare() {
    [[maybe_unused]] static const CURLcode result = curl_global_init(CURL_GLOBAL_DEFAULT);  // runs only once
}

Curl::Curl(const std::string& url) {
    prepare();
    handle = pool().take();
    if (!handle) handle = curl_easy_init();
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle, CURLOPT_PROXY, "");  // ignores the proxy that the environment may set
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, 10L);  // callers limit the duration of the transfer
    curl_easy_setopt(handle, CURLOPT_MAXAGE_CONN, 30L);  // most servers keep idle connections open for longer
    // Trust the same certificates as the WebSockets. They use OpenSSL, which reads this variable by itself.
    if (const char* certificates = std::getenv("SSL_CERT_FILE"); certificates && *certificates)
        curl_easy_setopt(handle, CURLOPT_CAINFO, certificates);
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
}

Curl::~Curl() {
    pool().put(handle);
}

}  // namespace engine
