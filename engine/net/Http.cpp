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

constexpr size_t largestReply = 16 << 20;  // unpacked
constexpr curl_off_t leastInTime = 2000;   // of a reply that has begun

std::atomic<long> readSeconds{20};

// Stands for a request from its sending to its completion; also one that is dropped ends.
struct Open {
    static inline std::atomic<int> count{0};
    Open() { ++count; }
    ~Open() { --count; }
    Open(const Open&) = delete;
    Open& operator=(const Open&) = delete;
};

// What a transfer does with its request and its reply.
class Exchange {
public:
    explicit Exchange(const HttpRequest& request) : request(request), curl(request.url) {
        curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "");  // packed in any way that can be unpacked here
        curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, collect);
        curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
        curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, noteHeader);
        curl_easy_setopt(curl, CURLOPT_HEADERDATA, this);
        curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, watch);
        curl_easy_setopt(curl, CURLOPT_XFERINFODATA, this);
        if (request.post) post();
        // A kept connection may be gone without our knowing. The library would then send the request again by
        // itself, though the server may have carried it out: it can't where the body comes once only.
        if (!request.post || request.body.empty()) curl_easy_setopt(curl, CURLOPT_FRESH_CONNECT, 1L);
    }

    HttpResponse run() {
        const CURLcode result = curl_easy_perform(curl);
        long status = 0;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        response.status = static_cast<int>(status);
        response.succeeded = result == CURLE_OK && hasHead && status >= 200 && status < 300;
        if (result != CURLE_OK)
            response.error = isSilent ? "Too little came in time" : curl_easy_strerror(result);
        else if (!hasHead)
            response.error = "The reply broke off in its head";
        else if (status >= 300 && status < 400)
            response.error = "Somebody sends it elsewhere";
        return std::move(response);
    }

private:
    using Clock = std::chrono::steady_clock;

    void post() {
        curl_easy_setopt(curl, CURLOPT_POST, 1L);
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        curl_easy_setopt(curl, CURLOPT_READFUNCTION, give);
        curl_easy_setopt(curl, CURLOPT_READDATA, this);
        curl_easy_setopt(curl, CURLOPT_SEEKFUNCTION, refuseToRepeat);
    }

    static size_t give(char* bytes, size_t size, size_t count, void* exchange) {
        auto& [body, given] = static_cast<Exchange*>(exchange)->upload;
        const size_t length = body.copy(bytes, size * count, given);
        given += length;
        return length;
    }

    static int refuseToRepeat(void*, curl_off_t, int) { return CURL_SEEKFUNC_FAIL; }

    static size_t collect(char* bytes, size_t size, size_t count, void* exchange) {
        std::string& body = static_cast<Exchange*>(exchange)->response.body;
        if (body.size() + size * count > largestReply) return 0;  // ends the transfer
        body.append(bytes, size * count);
        return size * count;
    }

    // The library takes a reply that ends within its headers for an empty one.
    static size_t noteHeader(const char* bytes, size_t size, size_t count, void* exchange) {
        static_cast<Exchange*>(exchange)->hasHead |= std::string_view(bytes, size * count) == "\r\n";
        return size * count;
    }

    // A slow line may take as long as it needs, but neither stand still nor bring a reply in crumbs.
    static int watch(void* exchange, curl_off_t, curl_off_t received, curl_off_t, curl_off_t sent) {
        auto& self = *static_cast<Exchange*>(exchange);
        const Clock::time_point now = Clock::now();
        const std::chrono::seconds longest(readSeconds);
        if (received + sent != self.moved) {
            self.moved = received + sent;
            self.movedAt = now;
        }
        self.isSilent = now - self.movedAt >= longest;
        if (received == 0) self.countedAt = now;
        if (now - self.countedAt >= longest) {
            self.isSilent |= received - self.counted < leastInTime;
            self.counted = received;
            self.countedAt = now;
        }
        return self.isSilent ? 1 : 0;
    }

    struct Upload {
        const std::string& body;
        size_t given;
    };

    const HttpRequest& request;
    Curl curl;
    HttpResponse response;
    Upload upload{request.body, 0};
    curl_off_t moved = 0, counted = 0;
    Clock::time_point movedAt = Clock::now(), countedAt = movedAt;
    bool isSilent = false;
    bool hasHead = false;  // whole
};

HttpResponse fetch(HttpRequest request) {
    HttpResponse response = Exchange(request).run();
    response.request = std::move(request);
    return response;
}

struct Job {
    HttpRequest request;
    std::function<void(const HttpResponse&)> completion;
    std::shared_ptr<Open> open = std::make_shared<Open>();
};

// The thread that sends them. It ends with the program.
class Queue {
public:
    Queue() {
        std::thread([this] { work(); }).detach();
    }

    void add(Job job) {
        {
            std::lock_guard lock(guard);
            jobs.push_back(std::move(job));
        }
        arrived.notify_one();
    }

private:
    Job next() {
        std::unique_lock lock(guard);
        arrived.wait(lock, [this] { return !jobs.empty(); });
        Job job = std::move(jobs.front());
        jobs.pop_front();
        return job;
    }

    void work() {
        while (true) {
            Job job = next();
            auto response = std::make_shared<HttpResponse>(fetch(std::move(job.request)));
            Director::getInstance()->runOnMainThread(
                [response, completion = std::move(job.completion), open = std::move(job.open)]() mutable {
                    open = nullptr;
                    if (completion) completion(*response);
                });
        }
    }

    std::mutex guard;
    std::condition_variable arrived;
    std::deque<Job> jobs;
};

}  // namespace

void Http::setTimeoutForRead(int seconds) {
    readSeconds = seconds;
}

void Http::send(HttpRequest request, std::function<void(const HttpResponse&)> completion) {
    Curl::prepare();
    static auto* queue = new Queue;
    queue->add({std::move(request), std::move(completion)});
}

int Http::waiting() {
    return Open::count;
}

}  // namespace engine
