#include "engine/net/Http.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

#include "engine/net/Curl.h"
#include "engine/scene/Director.h"

namespace engine {
namespace {

constexpr int workers = 4;  // requests that may overlap

std::atomic<long> readSeconds{20};

// Stands for a request from its sending to its completion; also one that is dropped ends.
struct Open {
    static inline std::atomic<int> count{0};
    Open() { ++count; }
    ~Open() { --count; }
    Open(const Open&) = delete;
    Open& operator=(const Open&) = delete;
};

size_t collect(char* bytes, size_t size, size_t count, void* body) {
    static_cast<std::string*>(body)->append(bytes, size * count);
    return size * count;
}

HttpResponse fetch(HttpRequest request) {
    HttpResponse response;
    Curl curl(request.url);
    if (request.post) {
        curl_easy_setopt(curl, CURLOPT_POST, 1L);
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body.data());
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
    }
    curl_easy_setopt(curl, CURLOPT_TIMEOUT, readSeconds.load());
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, collect);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &response.body);
    CURLcode result = curl_easy_perform(curl);
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    response.status = static_cast<int>(status);
    response.succeeded = result == CURLE_OK && status >= 200 && status < 400;
    if (result != CURLE_OK) response.error = curl_easy_strerror(result);
    response.request = std::move(request);
    return response;
}

struct Job {
    HttpRequest request;
    std::function<void(const HttpResponse&)> completion;
    std::shared_ptr<Open> open = std::make_shared<Open>();
};

// A few threads that wait for requests. They end with the program.
class Queue {
public:
    void add(Job job) {
        {
            std::lock_guard lock(guard);
            jobs.push_back(std::move(job));
            if (jobs.size() > idle && threads < workers) {
                ++threads;
                std::thread([this] { work(); }).detach();
            }
        }
        arrived.notify_one();
    }

private:
    Job next() {
        std::unique_lock lock(guard);
        ++idle;
        arrived.wait(lock, [this] { return !jobs.empty(); });
        --idle;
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
    size_t idle = 0;
    int threads = 0;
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
