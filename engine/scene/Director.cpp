#include "engine/scene/Director.h"

#include <atomic>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "engine/audio/Audio.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/Physics.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Scheduler.h"
#include "engine/scene/Touch.h"

namespace engine {

namespace {

// Pictures of the screens before this one, which a player may soon open again.
constexpr size_t sparePictures = 32 << 20;  // bytes

void leave(Scene& scene, bool forGood) {
    scene.onExit();
    if (forGood) scene.cleanup();
}

}  // namespace

struct Director::State {
    std::vector<RefPtr<Scene>> stack;  // the last one runs, from the next frame on
    RefPtr<Scene> running;
    bool replacementWaits = false;  // the last one came by `replaceScene` and has not entered

    std::atomic<std::thread::id> thread;  // that steps
    std::mutex mutex;                     // for `posted`
    std::vector<std::function<void()>> posted, calls;
    std::vector<std::function<void()>> preparations;

    std::unique_ptr<Renderer> renderer;
    Size designSize{1334, 750};
    long frame = 0;
    float interval = 1.0f / 60;
    bool stats = false, stopped = false, justStarted = false, ending = false;

    void changeScene();
    void runCalls();
    void prepareDrawing();
};

Director::Director() : state(std::make_unique<State>()) {}
Director::~Director() = default;

Director* Director::getInstance() {
    static auto* director = new Director;  // nodes may outlive every static object
    return director;
}

void Director::step(float seconds) {
    state->thread = std::this_thread::get_id();
    if (state->stopped) return;
    if (state->justStarted) seconds = 0;
    state->justStarted = false;
    ++state->frame;
    Scheduler& scheduler = Scheduler::get();

    scheduler.beginFrame();
    state->changeScene();
    scheduler.beginMoving();
    Input::deliver(seconds);
    Audio::step(seconds);
    state->runCalls();
    scheduler.stepActions(seconds);
    scheduler.stepEveryFrame(seconds);
    scheduler.stepIntervals(seconds);
    if (state->running) {
        if (PhysicsWorld* world = state->running->getPhysicsWorld()) world->step(seconds);
        state->prepareDrawing();
        if (state->renderer) {
            state->renderer->beginFrame();
            state->running->visit(*state->renderer, DrawState());
            state->renderer->endFrame();
        }
    }
    AutoreleasePool::drain();
}

long Director::getFrame() const {
    return state->frame;
}

bool Director::isMainThread() const {
    return state->thread.load() == std::this_thread::get_id();
}

void Director::runOnMainThread(std::function<void()> call) {
    std::lock_guard lock(state->mutex);
    state->posted.push_back(std::move(call));
}

void Director::State::runCalls() {
    {
        std::lock_guard lock(mutex);
        calls.swap(posted);
    }
    for (auto& call : calls) {
        call();
        call = nullptr;  // what it holds goes in order too
    }
    calls.clear();
}

void Director::runBeforeDrawing(std::function<void()> call) {
    state->preparations.push_back(std::move(call));
}

// One may ask for others; who never comes to an end is drawn as it is.
void Director::State::prepareDrawing() {
    for (int round = 0; round < 4 && !preparations.empty(); ++round) {
        for (auto& call : std::exchange(preparations, {})) call();
    }
}

void Director::runScene(Scene* scene) {
    if (!scene) return;
    state->stack.emplace_back(scene);
    state->replacementWaits = false;
}

void Director::replaceScene(Scene* scene) {
    if (!scene) return;
    // Before the first frame there is nothing to replace: what was put there stays below.
    bool exchange = state->running || state->replacementWaits;
    if (exchange && !state->stack.empty()) {
        state->stack.back() = scene;
    } else {
        state->stack.emplace_back(scene);
    }
    state->replacementWaits = true;
}

void Director::State::changeScene() {
    if (stack.empty() || stack.back() == running) return;
    replacementWaits = false;
    TextureCache::getInstance()->removeUnused(sparePictures);
    RefPtr<Scene> next = stack.back();
    if (running) {
        bool stays = false;
        for (Scene* below : stack) stays = stays || below == running;
        leave(*running, !stays);
    }
    running = next;  // the old one goes before the new one enters
    next->onEnter();
    next->onEnterTransitionDidFinish();
}

Scene* Director::getRunningScene() const {
    return state->running;
}

Scene* Director::getNextScene() const {
    return state->stack.empty() ? nullptr : state->stack.back().get();
}

void Director::stopAnimation() {
    state->stopped = true;
}

void Director::startAnimation() {
    state->justStarted = state->justStarted || state->stopped;
    state->stopped = false;
}

bool Director::isStopped() const {
    return state->stopped;
}

void Director::end() {
    state->ending = true;
}

bool Director::isEnding() const {
    return state->ending;
}

Size Director::getVisibleSize() const {
    return state->designSize;
}

void Director::setDesignSize(Size size) {
    state->designSize = size;
}

void Director::setFrameInterval(float seconds) {
    state->interval = seconds;
}

float Director::getFrameInterval() const {
    return state->interval;
}

void Director::setDisplayStats(bool on) {
    state->stats = on;
}

bool Director::isDisplayingStats() const {
    return state->stats;
}

void Director::setRenderer(std::unique_ptr<Renderer> renderer) {
    state->renderer = std::move(renderer);
}

Renderer* Director::getRenderer() const {
    return state->renderer.get();
}

void Director::reset() {
    if (state->running) leave(*state->running, true);
    state->running = nullptr;
    state->stack.clear();
    Input::forget();
    {
        std::lock_guard lock(state->mutex);
        state->calls.swap(state->posted);
    }
    state->calls.clear();
    state->preparations.clear();
    AutoreleasePool::drain();
    state->replacementWaits = state->stopped = state->justStarted = state->ending = false;
}

}  // namespace engine
