#pragma once

#include <curl/curl.h>

#include <string>

namespace engine {

// A libcurl handle with our common settings: no proxy, no signals, only http and https (also after
// redirects), and a timeout of 10 s for connecting.
//
// Handles are reused, so that the next request to the same server can use the open connection.
class Curl {
public:
    // Initialises the library if necessary. Call this on the main thread before other threads use the class.
    // Otherwise the program could end while another thread is still initialising the library.
    static void prepare();

    explicit Curl(const std::string& url);
    ~Curl();
    Curl(const Curl&) = delete;
    Curl& operator=(const Curl&) = delete;

    operator CURL*() const { return handle; }

private:
    CURL* handle = nullptr;
};

}  // namespace engine
