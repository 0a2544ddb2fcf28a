#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace engine {

// Fetches a file; blocks, for a worker thread. Below one byte a second for 5 seconds it gives up.
// `sink` returns false to end it. Only http and https, also after redirects.
bool download(const std::string& url, const std::function<bool(std::string_view bytes)>& sink,
              const std::function<void(double expected, double received)>& progress,
              std::string* error = nullptr);

}  // namespace engine
