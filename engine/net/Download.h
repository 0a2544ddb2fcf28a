#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace engine {

struct DownloadEnd {
    bool isComplete = false;
    int status = 0;  // the HTTP status; 0 if the server has not replied
    std::string error;
    explicit operator bool() const { return isComplete; }
};

// Downloads a file. The call returns when the download has ended, so do not use it on the main thread.
//
// `sink` receives the file in pieces and can return false to cancel the download. If no data arrives for 5 s,
// the download fails.
DownloadEnd download(const std::string& url, const std::function<bool(std::string_view bytes)>& sink,
                     const std::function<void(double expected, double received)>& progress);

}  // namespace engine
