// Runs the main loop (`Director::step`) and keeps the stack of scenes.
#include "engine/scene/Director.h"

#include <algorithm>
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

// Pictures of previous screens stay in memory up to this size, because players often return to these screens.
constexpr size_t maxBytesOfUnusedPictures = 32 << 20;

}  // namespace

struct Director::State {
    // The last scene runs from the next frame on. The scenes below it, such as the game's empty root scene,
    // are only kept alive and never run again.
    std::vector<RefPtr<Scene>> stack;
    RefPtr<Scene> running;
    bool wasTopAddedByReplace = false;  // see `replaceScene`

    std::atomic<std::thread::id> mainThread;
    std::mutex mutex;  // protects `calls`
    std::vector<std::function<void()>> calls, callsBeforeDrawing;

    std::unique_ptr<Renderer> renderer;
    Size designSize{1334, 750};
    long frame = 0;
    float frameInterval = 1.0f / 60;
    bool showsStats = false, isStopped = false, hasJustResumed = false, isEnding = false;

    void changeScene();
    std::vector<std::function<void()>> takeCalls();
    void runCalls();
    void runCallsBeforeDrawing();
};

// --- The parts of a frame

void Director::State::changeScene() {
    if (stack.empty() || stack.back() == running) return;
    // The pictures of the old scene are still in use now, so they stay at least until the next scene change.
    TextureCache::getInstance()->removeUnused(maxBytesOfUnusedPictures);
    const RefPtr<Scene> next = stack.back();
    if (running) {
        const bool isStillInStack = std::ranges::find(stack, running) != stack.end();
        running->onExit();
        if (!isStillInStack) running->cleanup();  // scenes in the stack keep their actions
    }
    running = next;  // deletes the old scene if nothing else uses it
    next->onEnter();
    next->onEnterTransitionDidFinish();
}

// Returns the calls queued by other threads. Run and delete them without holding the lock, because both can
// queue new calls.
std::vector<std::function<void()>> Director::State::takeCalls() {
    const std::lock_guard lock(mutex);
    return std::exchange(calls, {});
}

void Director::State::runCalls() {
    for (auto& call : takeCalls()) {
        call();
        call = nullptr;  // deletes the objects captured by this call before the next call runs
    }
}

// Runs the calls, including those that they add in the meantime. The number of rounds is limited, in case
// they never stop adding more.
void Director::State::runCallsBeforeDrawing() {
    constexpr int maxRounds = 4;
    for (int round = 0; round < maxRounds && !callsBeforeDrawing.empty(); ++round) {
        for (auto& call : std::exchange(callsBeforeDrawing, {})) call();
    }
}

Director::Director() : state(std::make_unique<State>()) {}
Director::~Director() = default;

Director* Director::getInstance() {
    static auto* director = new Director;  // never deleted, because static objects may still own nodes
    return director;
}

// --- The main loop

void Director::step(float seconds) {
    state->mainThread = std::this_thread::get_id();
    if (state->isStopped) return;
    if (state->hasJustResumed) {
        seconds = 0;  // ignores the time for which the game was stopped
        state->hasJustResumed = false;
    }
    ++state->frame;
    Scheduler& scheduler = Scheduler::get();

    scheduler.beginSceneChange();  // actions that start during the scene change take a step in this frame
    state->changeScene();
    scheduler.endSceneChange();
    Input::deliver(seconds);
    Audio::step(seconds);
    state->runCalls();
    scheduler.step(seconds);
    if (state->running) {
        if (PhysicsWorld* world = state->running->getPhysicsWorld()) world->step(seconds);
        state->runCallsBeforeDrawing();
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
    return state->mainThread.load() == std::this_thread::get_id();
}

void Director::runOnMainThread(std::function<void()> call) {
    const std::lock_guard lock(state->mutex);
    state->calls.push_back(std::move(call));
}

void Director::runBeforeDrawing(std::function<void()> call) {
    state->callsBeforeDrawing.push_back(std::move(call));
}

// --- Scenes

void Director::runScene(Scene* scene) {
    if (!scene) return;
    state->stack.emplace_back(scene);
    state->wasTopAddedByReplace = false;
}

void Director::replaceScene(Scene* scene) {
    if (!scene) return;
    // Before the first frame, a scene from `runScene` is not replaced, so that the game's empty root scene
    // stays below all others.
    const bool staysBelow = !state->running && !state->wasTopAddedByReplace;
    if (staysBelow || state->stack.empty()) {
        state->stack.emplace_back(scene);
    } else {
        state->stack.back() = scene;
    }
    state->wasTopAddedByReplace = true;
}

Scene* Director::getRunningScene() const {
    return state->running;
}

Scene* Director::getNextScene() const {
    return state->stack.empty() ? nullptr : state->stack.back().get();
}

// --- State and settings

void Director::stopAnimation() {
    state->isStopped = true;
}

void Director::startAnimation() {
    if (state->isStopped) state->hasJustResumed = true;
    state->isStopped = false;
}

bool Director::isStopped() const {
    return state->isStopped;
}

void Director::end() {
    state->isEnding = true;
}

bool Director::isEnding() const {
    return state->isEnding;
}

Size Director::getVisibleSize() const {
    return state->designSize;
}

void Director::setDesignSize(Size size) {
    state->designSize = size;
}

void Director::setFrameInterval(float seconds) {
    state->frameInterval = seconds;
}

float Director::getFrameInterval() const {
    return state->frameInterval;
}

void Director::setDisplayStats(bool on) {
    state->showsStats = on;
}

bool Director::isDisplayingStats() const {
    return state->showsStats;
}

void Director::setRenderer(std::unique_ptr<Renderer> renderer) {
    state->renderer = std::move(renderer);
}

Renderer* Director::getRenderer() const {
    return state->renderer.get();
}

// Keeps the renderer and the settings.
void Director::reset() {
    if (state->running) {
        state->running->onExit();
        state->running->cleanup();
    }
    state->running = nullptr;
    state->stack.clear();
    Input::reset();
    state->takeCalls();  // drops the pending calls
    state->callsBeforeDrawing.clear();
    AutoreleasePool::drain();
    state->wasTopAddedByReplace = false;
    state->isStopped = state->hasJustResumed = state->isEnding = false;
}

}  // namespace engine
