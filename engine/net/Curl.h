#pragma once

#include <curl/curl.h>

#include <string>

namespace engine {

// One transfer with what holds for all of ours: no proxy, no signals, only http and https, also on redirects,
// and ten seconds for a server to take the connection.
//
// Handles are used again, the last one first: its connection to the server is still open.
class Curl {
public:
    // Starts the library, once. Begun on another thread, this could meet the end of the program.
    static void prepare();

    explicit Curl(const std::string& url);
    ~Curl();
    Curl(const Curl&) = delete;
    Curl& operator=(const Curl&) = delete;

    operator CURL*() const { return handle; }

private:
    CURL* handle;
};

}  // namespace engine
