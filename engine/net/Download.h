#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace engine {

struct DownloadEnd {
    bool isWhole = false;
    int status = 0;  // 0: no answer
    std::string error;
    explicit operator bool() const { return isWhole; }
};

// Fetches a file; blocks, for a worker thread. Below one byte a second for 5 seconds it gives up.
// `sink` returns false to end it. Only http and https, also after redirects.
DownloadEnd download(const std::string& url, const std::function<bool(std::string_view bytes)>& sink,
                     const std::function<void(double expected, double received)>& progress);

}  // namespace engine
