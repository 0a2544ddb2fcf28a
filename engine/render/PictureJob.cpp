// Decodes picture files on background threads. The main thread decodes a picture itself if it needs the
// picture before a background thread has started on it.
#include <SDL_image.h>
#include <malloc.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <utility>

#include "engine/io/Files.h"
#include "engine/render/PictureFile.h"

namespace engine {
namespace {

// Returns the picture, followed by its mipmaps if they are wanted. If the file is corrupt, the picture has no
// pixels.
std::vector<Picture> decode(const std::string& path, PictureJob::Mipmaps mipmaps) {
    std::vector<Picture> pictures{decodePicture(Files::read(path))};
    const bool isCorrupt = pictures.front().pixels.empty();
    if (isCorrupt || mipmaps == PictureJob::WithoutMipmaps) return pictures;
    while (pictures.back().width > 1 || pictures.back().height > 1)
        pictures.push_back(halved(pictures.back()));
    return pictures;
}

void prepareDecoding() {
    IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG);
    // Makes the whole process return large blocks of memory to the system as soon as they are freed.
    // Otherwise, decoded pixels would leave gaps in the heap after their upload.
#ifdef M_MMAP_THRESHOLD
    mallopt(M_MMAP_THRESHOLD, 256 * 1024);
#endif
}

// A few threads that run until the program ends.
class Workers {
public:
    static Workers& shared() {
        static auto* workers = new Workers;  // never deleted, because its threads never end
        return *workers;
    }

    void add(std::function<void()> task) {
        const std::lock_guard lock(mutex);
        tasks.push_back(std::move(task));
        added.notify_one();
    }

private:
    Workers() {
        prepareDecoding();
        const unsigned count = std::clamp(std::thread::hardware_concurrency() / 2, 1u, 4u);
        for (unsigned i = 0; i < count; ++i) std::thread([this] { run(); }).detach();
    }

    [[noreturn]] void run() {
        while (true) {
            std::unique_lock lock(mutex);
            added.wait(lock, [this] { return !tasks.empty(); });
            const std::function<void()> task = std::move(tasks.front());
            tasks.pop_front();
            lock.unlock();
            task();
        }
    }

    std::mutex mutex;
    std::condition_variable added;
    std::deque<std::function<void()>> tasks;
};

}  // namespace

struct PictureJob::State {
    std::string path;
    Mipmaps mipmaps = WithoutMipmaps;
    // Set when a thread starts to decode the picture, or when the picture is not needed any more
    std::atomic<bool> isClaimed = false;
    std::mutex mutex;  // protects the members below
    std::condition_variable finished;
    bool isDone = false;
    std::vector<Picture> pictures;

    void cancel() { isClaimed = true; }
    void decodeIfUnclaimed() {
        const bool wasClaimed = isClaimed.exchange(true);
        if (wasClaimed) return;
        auto result = decode(path, mipmaps);
        const std::lock_guard lock(mutex);
        pictures = std::move(result);
        isDone = true;
        finished.notify_all();
    }
};

// --- For the main thread

PictureJob::PictureJob(const std::string& path, long pixelCount, Mipmaps mipmaps)
    : state(std::make_shared<State>()), pixelCount(pixelCount) {
    waitingPixels += pixelCount;
    state->path = path;
    state->mipmaps = mipmaps;
    Workers::shared().add([state = state] { state->decodeIfUnclaimed(); });
}

PictureJob::~PictureJob() {
    waitingPixels -= pixelCount;
    state->cancel();
}

// Can be called only once, because it hands over the pixels.
std::vector<Picture> PictureJob::take() {
    // If no thread has had time for this job yet, decoding it here is faster than waiting.
    state->decodeIfUnclaimed();
    std::unique_lock lock(state->mutex);
    state->finished.wait(lock, [this] { return state->isDone; });
    return std::move(state->pictures);
}

}  // namespace engine
