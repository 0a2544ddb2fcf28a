// Sends HTTP requests on a background thread, one after the other in the order of `Http::send`, and passes
// the replies to the main thread.
#include "engine/net/Http.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <string_view>
#include <thread>

#include "engine/net/Curl.h"
#include "engine/scene/Director.h"

namespace engine {
namespace {

constexpr size_t maxReplyBytes = 16 << 20;  // after decompression
constexpr curl_off_t minBytesPerTimeout = 2000;

std::atomic<long> timeoutSeconds{20};

// Counts the requests that have not been completed, for `Http::waiting`. Each request owns one of these
// objects, so the count stays correct even if the director drops the reply, for example when the game ends.
struct PendingRequest {
    static inline std::atomic<int> count{0};
    PendingRequest() { ++count; }
    ~PendingRequest() { --count; }
    PendingRequest(const PendingRequest&) = delete;
    PendingRequest& operator=(const PendingRequest&) = delete;
};

// Finds out whether a transfer has to be cancelled because it is too slow. There are two rules:
// - Within the timeout, at least one byte must be sent or received.
// - Once the reply has started, at least `minBytesPerTimeout` bytes must arrive within each timeout. So
//   a large reply may take longer than the timeout.
class Watchdog {
public:
    // Must be called regularly, with the numbers of bytes since the start of the request.
    bool isTimedOut(curl_off_t received, curl_off_t sent) {
        const Clock::time_point now = Clock::now();
        const std::chrono::seconds timeout(timeoutSeconds);
        return isSilent(received + sent, now, timeout) || isReplyTooSlow(received, now, timeout);
    }

private:
    using Clock = std::chrono::steady_clock;

    bool isSilent(curl_off_t transferred, Clock::time_point now, std::chrono::seconds timeout) {
        if (transferred != transferredBytes) {
            transferredBytes = transferred;
            lastProgress = now;
        }
        return now - lastProgress >= timeout;
    }

    bool isReplyTooSlow(curl_off_t received, Clock::time_point now, std::chrono::seconds timeout) {
        const bool hasReplyStarted = received > 0;
        if (!hasReplyStarted) periodStart = now;
        if (now - periodStart < timeout) return false;
        const curl_off_t receivedInPeriod = received - bytesAtPeriodStart;
        bytesAtPeriodStart = received;
        periodStart = now;
        return receivedInPeriod < minBytesPerTimeout;
    }

    curl_off_t transferredBytes = 0;
    Clock::time_point lastProgress = Clock::now();
    curl_off_t bytesAtPeriodStart = 0;
    Clock::time_point periodStart = Clock::now();
};

// Sends one request and receives its reply. The static functions are called by libcurl.
class Exchange {
public:
    explicit Exchange(const HttpRequest& request) : request(request), curl(request.url) {
        curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "");  // accepts all compressions that libcurl knows
        curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, receiveBody);
        curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
        curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, receiveHeader);
        curl_easy_setopt(curl, CURLOPT_HEADERDATA, this);
        curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, checkTimeout);
        curl_easy_setopt(curl, CURLOPT_XFERINFODATA, this);
        if (request.post) preparePost();
        preventRepetition();
    }

    HttpResponse run() {
        const CURLcode result = curl_easy_perform(curl);
        long status = 0;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        response.status = static_cast<int>(status);
        response.error = errorOf(result, status);
        response.succeeded = response.error.empty() && status >= 200 && status < 300;
        return std::move(response);
    }

private:
    void preparePost() {
        curl_easy_setopt(curl, CURLOPT_POST, 1L);
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        curl_easy_setopt(curl, CURLOPT_READFUNCTION, sendBody);
        curl_easy_setopt(curl, CURLOPT_READDATA, this);
    }

    // Stops libcurl from repeating the request when a reused connection turns out to be closed. The server
    // may already have processed it.
    void preventRepetition() {
        const bool hasBody = request.post && !request.body.empty();
        if (hasBody) {
            curl_easy_setopt(curl, CURLOPT_SEEKFUNCTION, refuseToRepeat);
        } else {  // libcurl does not ask before it repeats such a request
            curl_easy_setopt(curl, CURLOPT_FRESH_CONNECT, 1L);
        }
    }

    std::string errorOf(CURLcode result, long status) const {
        if (result != CURLE_OK) return isTimedOut ? "Timeout" : curl_easy_strerror(result);
        if (!hasAllHeaders) return "The reply is incomplete";
        if (status >= 300 && status < 400) return "Unexpected redirect";
        return "";  // if the status is an error, the body says what is wrong
    }

    static size_t sendBody(char* bytes, size_t size, size_t count, void* exchange) {
        auto& self = *static_cast<Exchange*>(exchange);
        const size_t length = self.request.body.copy(bytes, size * count, self.sentBytes);
        self.sentBytes += length;
        return length;
    }

    static int refuseToRepeat(void*, curl_off_t, int) { return CURL_SEEKFUNC_FAIL; }

    static size_t receiveBody(char* bytes, size_t size, size_t count, void* exchange) {
        std::string& body = static_cast<Exchange*>(exchange)->response.body;
        if (body.size() + size * count > maxReplyBytes) return 0;  // cancels the transfer
        body.append(bytes, size * count);
        return size * count;
    }

    // Checks for the empty line that ends the headers. Without it, the connection was lost, but libcurl would
    // report an empty reply.
    static size_t receiveHeader(const char* bytes, size_t size, size_t count, void* exchange) {
        const bool isEmptyLine = std::string_view(bytes, size * count) == "\r\n";
        if (isEmptyLine) static_cast<Exchange*>(exchange)->hasAllHeaders = true;
        return size * count;
    }

    // Called several times per second.
    static int checkTimeout(void* exchange, curl_off_t, curl_off_t received, curl_off_t, curl_off_t sent) {
        auto& self = *static_cast<Exchange*>(exchange);
        constexpr int carryOn = 0, cancel = 1;
        self.isTimedOut = self.watchdog.isTimedOut(received, sent);
        return self.isTimedOut ? cancel : carryOn;
    }

    const HttpRequest& request;
    Curl curl;
    HttpResponse response;
    size_t sentBytes = 0;  // of the body
    bool isTimedOut = false;
    bool hasAllHeaders = false;
    Watchdog watchdog;
};

HttpResponse fetch(HttpRequest request) {
    HttpResponse response = Exchange(request).run();
    response.request = std::move(request);
    return response;
}

struct Job {
    HttpRequest request;
    std::function<void(const HttpResponse&)> completion;
    // A shared pointer, because everything that a `std::function` captures must be copyable
    std::shared_ptr<PendingRequest> pending = std::make_shared<PendingRequest>();
};

// The requests that wait to be sent, and the thread that sends them. The thread runs until the program ends.
class Queue {
public:
    Queue() {
        std::thread([this] { work(); }).detach();
    }

    void add(Job job) {
        {
            std::lock_guard lock(mutex);
            jobs.push_back(std::move(job));
        }
        arrived.notify_one();
    }

private:
    Job next() {
        std::unique_lock lock(mutex);
        arrived.wait(lock, [this] { return !jobs.empty(); });
        Job job = std::move(jobs.front());
        jobs.pop_front();
        return job;
    }

    void work() {
        while (true) {
            Job job = next();
            auto response = std::make_shared<HttpResponse>(fetch(std::move(job.request)));
            Director::getInstance()->runOnMainThread([response, completion = std::move(job.completion),
                                                      pending = std::move(job.pending)]() mutable {
                pending = nullptr;  // while its completion runs, a request does not count as waiting any more
                if (completion) completion(*response);
            });
        }
    }

    std::mutex mutex;
    std::condition_variable arrived;
    std::deque<Job> jobs;
};

}  // namespace

void Http::setTimeoutForRead(int seconds) {
    timeoutSeconds = seconds;
}

void Http::send(HttpRequest request, std::function<void(const HttpResponse&)> completion) {
    Curl::prepare();
    static auto* queue = new Queue;  // never deleted, because its thread never ends
    queue->add({std::move(request), std::move(completion)});
}

int Http::waiting() {
    return PendingRequest::count;
}

}  // namespace engine
