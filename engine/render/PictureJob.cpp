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

std::vector<Picture> decodeAll(const std::string& path, bool withSmaller) {
    std::vector<Picture> pictures{decodePicture(Files::read(path))};
    auto isLast = [](const Picture& p) { return p.pixels.empty() || (p.width == 1 && p.height == 1); };
    while (withSmaller && !isLast(pictures.back())) pictures.push_back(halved(pictures.back()));
    return pictures;
}

}  // namespace

struct PictureJob::State {
    std::string path;
    bool withSmaller = false;
    std::atomic<bool> begun = false;  // whoever sets it does the work
    std::mutex mutex;                 // for the rest
    std::condition_variable ended;
    bool done = false;
    std::vector<Picture> pictures;

    void work() {
        if (begun.exchange(true)) return;
        auto result = decodeAll(path, withSmaller);
        std::lock_guard lock(mutex);
        pictures = std::move(result);
        done = true;
        ended.notify_all();
    }

    // Some threads that live as long as the program.
    static void post(std::shared_ptr<State> job) {
        struct Pool {
            std::mutex mutex;
            std::condition_variable filled;
            std::deque<std::shared_ptr<State>> jobs;

            Pool() {
                IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG);
#ifdef M_MMAP_THRESHOLD
                // The pixels of a picture live only until they are on the card: they take memory of their
                // own, which goes back whole.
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

PictureJob::PictureJob(const std::string& path, long pixels, bool withSmaller)
    : state(std::make_shared<State>()), pixels(pixels) {
    waiting += pixels;
    state->path = path;
    state->withSmaller = withSmaller;
    State::post(state);
}

PictureJob::~PictureJob() {
    waiting -= pixels;
    state->begun = true;
}

std::vector<Picture> PictureJob::take() {
    state->work();  // at once, when nobody has begun
    std::unique_lock lock(state->mutex);
    state->ended.wait(lock, [this] { return state->done; });
    return std::move(state->pictures);
}

}  // namespace engine
