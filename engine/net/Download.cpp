// Downloads a file and passes its bytes to a function as they arrive.
#include "engine/net/Download.h"

#include "engine/net/Curl.h"

namespace engine {
namespace {

struct Callbacks {
    const std::function<bool(std::string_view)>& sink;
    const std::function<void(double, double)>& progress;
};

size_t passToSink(char* bytes, size_t size, size_t count, void* callbacks) {
    const size_t length = size * count;
    const bool shouldContinue = static_cast<Callbacks*>(callbacks)->sink({bytes, length});
    return shouldContinue ? length : 0;  // any number other than the length cancels the transfer
}

int reportProgress(void* callbacks, curl_off_t expected, curl_off_t received, curl_off_t, curl_off_t) {
    const auto& progress = static_cast<Callbacks*>(callbacks)->progress;
    if (progress) progress(static_cast<double>(expected), static_cast<double>(received));
    return 0;
}

}  // namespace

DownloadEnd download(const std::string& url, const std::function<bool(std::string_view)>& sink,
                     const std::function<void(double, double)>& progress) {
    Curl curl(url);
    Callbacks callbacks{sink, progress};
    // Uses a new connection. An old one may turn out to be closed, and libcurl would then silently send the
    // request a second time.
    curl_easy_setopt(curl, CURLOPT_FRESH_CONNECT, 1L);
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
    curl_easy_setopt(curl, CURLOPT_FAILONERROR, 1L);

    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, passToSink);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &callbacks);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, reportProgress);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &callbacks);

    // Give up after five seconds without data.
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, 5L);

    CURLcode result = curl_easy_perform(curl);
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    const bool isComplete = result == CURLE_OK;  // false also if the sink has cancelled the download
    return {isComplete, static_cast<int>(status), isComplete ? "" : curl_easy_strerror(result)};
}

}  // namespace engine
