#pragma once

#include <curl/curl.h>

#include <string>

namespace engine {

// One transfer with what holds for all of ours: no signals, only http and https, also on redirects, and ten
// seconds for a server to take the connection.
class Curl {
public:
    // Starts the library, once. Begun on another thread, this could meet the end of the program.
    static void prepare() {
        static const CURLcode once = curl_global_init(CURL_GLOBAL_DEFAULT);
        (void)once;
    }

    explicit Curl(const std::string& url) {
        prepare();
        handle = curl_easy_init();
        curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
        curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, 10L);
        curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 10L);
    }
    ~Curl() { curl_easy_cleanup(handle); }
    Curl(const Curl&) = delete;
    Curl& operator=(const Curl&) = delete;

    operator CURL*() const { return handle; }

private:
    CURL* handle;
};

}  // namespace engine
