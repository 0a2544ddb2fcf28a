#include "engine/net/Download.h"

#include "engine/net/Curl.h"

namespace engine {
namespace {

struct Job {
    const std::function<bool(std::string_view)>& sink;
    const std::function<void(double, double)>& progress;
};

size_t take(char* bytes, size_t size, size_t count, void* job) {
    size_t length = size * count;
    return static_cast<Job*>(job)->sink({bytes, length}) ? length : 0;
}

int tell(void* job, curl_off_t expected, curl_off_t received, curl_off_t, curl_off_t) {
    const auto& progress = static_cast<Job*>(job)->progress;
    if (progress) progress(static_cast<double>(expected), static_cast<double>(received));
    return 0;
}

}  // namespace

DownloadEnd download(const std::string& url, const std::function<bool(std::string_view)>& sink,
                     const std::function<void(double, double)>& progress) {
    Curl curl(url);
    Job job{sink, progress};
    curl_easy_setopt(curl, CURLOPT_FRESH_CONNECT, 1L);
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, take);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &job);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, tell);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &job);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, 5L);
    curl_easy_setopt(curl, CURLOPT_FAILONERROR, 1L);
    CURLcode result = curl_easy_perform(curl);
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    return {result == CURLE_OK, static_cast<int>(status),
            result == CURLE_OK ? "" : curl_easy_strerror(result)};
}

}  // namespace engine
