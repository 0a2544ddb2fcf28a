#include "engine/net/Curl.h"

#include <mutex>
#include <vector>

namespace engine {
namespace {

// Those that wait for their next transfer. They end with the program.
struct Rest {
    std::mutex guard;
    std::vector<CURL*> handles;
};

Rest& rest() {
    static auto* all = new Rest;
    return *all;
}

}  // namespace

void Curl::prepare() {
    static const CURLcode once = curl_global_init(CURL_GLOBAL_DEFAULT);
    (void)once;
}

Curl::Curl(const std::string& url) : handle(nullptr) {
    prepare();
    {
        std::lock_guard lock(rest().guard);
        if (!rest().handles.empty()) {
            handle = rest().handles.back();
            rest().handles.pop_back();
        }
    }
    if (!handle) handle = curl_easy_init();
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, 10L);
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
}

Curl::~Curl() {
    curl_easy_reset(handle);  // but for its open connections
    std::lock_guard lock(rest().guard);
    rest().handles.push_back(handle);
}

}  // namespace engine
