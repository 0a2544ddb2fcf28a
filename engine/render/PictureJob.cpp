#include <SDL_image.h>
#include <malloc.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>

#include "engine/io/Files.h"
#include "engine/render/PictureFile.h"

namespace engine {
namespace {

std::vector<Picture> decodeAll(const std::string& path, PictureJob::Mipmaps mipmaps) {
    std::vector<Picture> pictures{decodePicture(Files::read(path))};
    auto isLast = [](const Picture& p) { return p.pixels.empty() || (p.width == 1 && p.height == 1); };
    if (mipmaps == PictureJob::WithoutMipmaps) return pictures;
    while (!isLast(pictures.back())) pictures.push_back(halved(pictures.back()));
    return pictures;
}

}  // namespace

struct PictureJob::State {
    std::string path;
    Mipmaps mipmaps = WithoutMipmaps;
    std::atomic<bool> isStarted = false;  // the thread that sets it to true does the work
    std::mutex mutex;                     // protects the members below
    std::condition_variable finished;
    bool isDone = false;
    std::vector<Picture> pictures;

    void work() {
        const bool wasStarted = isStarted.exchange(true);
        if (wasStarted) return;
        auto result = decodeAll(path, mipmaps);
        std::lock_guard lock(mutex);
        pictures = std::move(result);
        isDone = true;
        finished.notify_all();
    }

    // Passes the job to a few threads that run until the program ends.
    static void post(std::shared_ptr<State> job) {
        struct Pool {
            std::mutex mutex;
            std::condition_variable filled;
            std::deque<std::shared_ptr<State>> jobs;

            Pool() {
                IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG);
#ifdef M_MMAP_THRESHOLD
                // Decoded pixels are needed only until they are uploaded. With this setting, their memory
                // goes back to the system at once, instead of leaving gaps in the heap.
                mallopt(M_MMAP_THRESHOLD, 256 * 1024);
#endif
                unsigned threads = std::clamp(std::thread::hardware_concurrency() / 2, 1u, 4u);
                for (unsigned i = 0; i < threads; ++i) std::thread([this] { run(); }).detach();
            }
            [[noreturn]] void run() {
                while (true) {
                    std::unique_lock lock(mutex);
                    filled.wait(lock, [this] { return !jobs.empty(); });
                    auto job = std::move(jobs.front());
                    jobs.pop_front();
                    lock.unlock();
                    job->work();
                }
            }
        };
        static auto* pool = new Pool;
        std::lock_guard lock(pool->mutex);
        pool->jobs.push_back(std::move(job));
        pool->filled.notify_one();
    }
};

PictureJob::PictureJob(const std::string& path, long pixelCount, Mipmaps mipmaps)
    : state(std::make_shared<State>()), pixelCount(pixelCount) {
    waitingPixels += pixelCount;
    state->path = path;
    state->mipmaps = mipmaps;
    State::post(state);
}

PictureJob::~PictureJob() {
    waitingPixels -= pixelCount;
    state->isStarted = true;  // so that no thread starts it any more
}

std::vector<Picture> PictureJob::take() {
    state->work();  // does nothing if another thread has started it
    std::unique_lock lock(state->mutex);
    state->finished.wait(lock, [this] { return state->isDone; });
    return std::move(state->pictures);
}

}  // namespace engine
