#include "engine/net/Curl.h"

#include <poll.h>

#include <cstdlib>
#include <mutex>
#include <vector>

namespace engine {
namespace {

struct Rested {
    CURL* handle;
    curl_socket_t line;  // its open connection: some versions of the library no longer tell after a reset
};

// Those that wait for their next transfer. They end with the program.
struct Rest {
    std::mutex guard;
    std::vector<Rested> handles;
};

Rest& rest() {
    static auto* all = new Rest;
    return *all;
}

// Without an open connection a handle saves nothing, and the library may still hold a lost line against it.
// What comes unasked is the end of the connection, or a reply too many that the next request would take for
// its own.
bool isQuiet(curl_socket_t line) {
    pollfd arrived{line, POLLIN, 0};
    return line != CURL_SOCKET_BAD && poll(&arrived, 1, 0) == 0;
}

CURL* takeRested() {
    std::lock_guard lock(rest().guard);
    while (!rest().handles.empty()) {
        const auto [handle, line] = rest().handles.back();
        rest().handles.pop_back();
        if (isQuiet(line)) return handle;
        curl_easy_cleanup(handle);
    }
    return nullptr;
}

}  // namespace

void Curl::prepare() {
    static const CURLcode once = curl_global_init(CURL_GLOBAL_DEFAULT);
    (void)once;
}

Curl::Curl(const std::string& url) : handle(nullptr) {
    prepare();
    handle = takeRested();
    if (!handle) handle = curl_easy_init();
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle, CURLOPT_PROXY, "");  // not even the one that the environment names
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, 10L);
    curl_easy_setopt(handle, CURLOPT_MAXAGE_CONN, 30L);  // sooner than a server tires of an idle line
    // Websockets read it by themselves, and both trust the same authorities.
    if (const char* authorities = std::getenv("SSL_CERT_FILE"); authorities && *authorities)
        curl_easy_setopt(handle, CURLOPT_CAINFO, authorities);
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
}

Curl::~Curl() {
    curl_socket_t line = CURL_SOCKET_BAD;
    curl_easy_getinfo(handle, CURLINFO_ACTIVESOCKET, &line);
    curl_easy_reset(handle);  // all but its open connection
    std::lock_guard lock(rest().guard);
    rest().handles.push_back({handle, line});
}

}  // namespace engine
