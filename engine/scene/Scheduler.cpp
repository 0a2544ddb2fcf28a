// Runs the actions, animations and timers of all nodes, once per frame.
//
// A frame has two phases. In the first one, the scene may change. Actions that start in this phase take a
// first step of 0 seconds in the same frame, to set the first pose of the new scene. In the second phase, all
// actions take a step. Actions that start in this phase take their first step in the next frame. Animations
// and timers follow the same rules.
#include "engine/scene/Scheduler.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

// An interval counts as over if less than this is left of it, because sums of frame times are slightly
// inexact.
constexpr double toleranceSeconds = 0.0005;

NodeTimer* findTimer(const NodeTasks* tasks, const Method<float>& function) {
    if (!tasks) return nullptr;
    const auto found =
        std::ranges::find_if(tasks->timers, [&](const auto& timer) { return timer->function == function; });
    return found == tasks->timers.end() ? nullptr : found->get();
}

NodeTasks& createIfMissing(std::unique_ptr<NodeTasks>& tasks) {
    if (!tasks) tasks = std::make_unique<NodeTasks>();
    return *tasks;
}

// If a timer has no function of its own, it calls `Node::update`.
void callTimer(Node& node, const Method<float>& function, float seconds) {
    if (function) {
        function.call(&node, seconds);
    } else {
        node.update(seconds);
    }
}

}  // namespace

Scheduler& Scheduler::get() {
    static auto* scheduler = new Scheduler;  // never deleted, because static objects may still own nodes
    return *scheduler;
}

void Scheduler::step(float seconds) {
    stepActions(seconds);
    stepAnimations(seconds);
    stepTimersOfEveryFrame(seconds);
    stepTimersWithInterval(seconds);
}

// Returns the length of the next step of an action, animation or timer, or nothing if it has to wait for the
// next frame. Called after the scene change, so `phase` is the second phase of the frame.
std::optional<float> Scheduler::secondsToStep(const Node& node, uint32_t startPhase,
                                              float frameSeconds) const {
    if (!node.running || node.paused) return std::nullopt;
    const uint32_t firstPhase = std::max(startPhase, node.entryPhase);
    const bool hasJustStarted = firstPhase == phase;
    if (hasJustStarted) return std::nullopt;
    const bool startedInSceneChange = firstPhase == phase - 1;
    return startedInSceneChange ? 0 : frameSeconds;
}

// Calls `step(entry, seconds)` for each entry that does not have to wait. Entries that a callback removes
// become null, and new entries wait for the next frame.
template <class List, class Step>
void Scheduler::stepEach(List& list, float frameSeconds, Step step) {
    for (size_t i = 0, count = list.size(); i < count; ++i) {
        if (!list[i]) continue;
        auto& entry = *list[i];
        const auto seconds = secondsToStep(nodeOf(entry), startPhaseOf(entry), frameSeconds);
        if (!seconds) continue;
        const RefPtr<Node> keptAlive(&nodeOf(entry));
        step(entry, *seconds);
    }
    list.closeGaps();
}

// --- Actions

void Scheduler::run(Node& node, Action* action) {
    action->retain();
    action->host = &node;
    action->startPhase = phase;
    actions.add(*action);
    createIfMissing(node.tasks).actions.push_back(action);
    action->startWithTarget(&node);
}

void Scheduler::stop(Action* action) {
    if (!action->host) return;
    std::erase(action->host->tasks->actions, action);
    actions.remove(*action);
    action->host = nullptr;
    action->unclaim();  // so that it can be used again
    action->stop();
    action->release();
}

void Scheduler::stopActions(Node& node) {
    while (node.runningActions() > 0) stop(node.tasks->actions.front());
}

// Prefetches the next actions while the current one is running, because there may be thousands of them,
// scattered all over memory. The action itself is loaded first, and its node a few steps later.
void Scheduler::prefetchActions(size_t current) const {
    constexpr size_t stepsToAction = 8, stepsToNode = 4;
    if (current + stepsToAction >= actions.size()) return;
    __builtin_prefetch(actions[current + stepsToAction]);
    if (const Action* next = actions[current + stepsToNode]) __builtin_prefetch(next->host);
}

void Scheduler::stepActions(float seconds) {
    stepEach(actions, seconds, [this](Action& action, float passed) {
        const RefPtr<Action> keptAlive(&action);
        const auto position = static_cast<size_t>(action.index);  // in `actions`
        prefetchActions(position);
        const unsigned run = action.getRunNumber();
        const bool isFinished = action.step(passed).has_value();
        const bool wasStoppedOrRestarted = action.getRunNumber() != run;
        if (isFinished && !wasStoppedOrRestarted) stop(&action);
    });
}

// --- Animations

void Scheduler::stepAnimations(float seconds) {
    stepEach(animated, seconds, [](Node& node, float passed) { node.animate(passed); });
}

void Scheduler::setAnimated(Node& node, bool on) {
    // Also updated if the node is already animated, because the first frame of the next animation must be
    // drawn before its first step.
    node.animationPhase = phase;
    if (on == node.isAnimated()) return;
    if (on) {
        animated.add(node);
    } else {
        animated.remove(node);
    }
}

// --- Timers

void Scheduler::schedule(Node& node, Node::TimerFunction function, float interval) {
    if (NodeTimer* known = findTimer(node.tasks.get(), function)) return setInterval(*known, interval);
    auto& timers = createIfMissing(node.tasks).timers;
    timers.push_back(std::make_unique<NodeTimer>(
        NodeTimer{.node = &node, .function = function, .interval = interval, .startPhase = phase}));
    listOf(*timers.back()).add(*timers.back());
}

void Scheduler::setInterval(NodeTimer& timer, float interval) {
    const bool changesList = (timer.interval > 0) != (interval > 0);
    if (!changesList) {
        timer.interval = interval;
        return;
    }
    listOf(timer).remove(timer);
    timer.interval = interval;
    timer.secondsSinceDue = timer.secondsSinceCall = 0;
    listOf(timer).add(timer);
}

void Scheduler::unschedule(Node& node, Node::TimerFunction function) {
    NodeTimer* timer = findTimer(node.tasks.get(), function);
    if (!timer) return;
    listOf(*timer).remove(*timer);
    std::erase_if(node.tasks->timers, [&](const auto& owned) { return owned.get() == timer; });
}

void Scheduler::unscheduleAll(Node& node) {
    if (!node.tasks) return;
    for (const auto& timer : node.tasks->timers) listOf(*timer).remove(*timer);
    node.tasks->timers.clear();
}

void Scheduler::stepTimersOfEveryFrame(float seconds) {
    stepEach(everyFrame, seconds, [this](NodeTimer& timer, float passed) {
        // If the callback gives this timer an interval, `stepTimersWithInterval`, which runs next, must not
        // count the current frame.
        timer.startPhase = phase;
        const auto function = timer.function;  // a copy, because the callback may delete the timer
        callTimer(*timer.node, function, passed);
    });
}

void Scheduler::stepTimersWithInterval(float seconds) {
    stepEach(withInterval, seconds, [](NodeTimer& timer, float passed) {
        timer.secondsSinceDue += passed;
        timer.secondsSinceCall += passed;
        if (timer.secondsSinceDue + toleranceSeconds < timer.interval) return;
        // After a long frame, a timer is called only once, but the next calls are still due at whole
        // intervals.
        timer.secondsSinceDue =
            std::fmod(timer.secondsSinceDue + toleranceSeconds, timer.interval) - toleranceSeconds;
        const auto sinceLastCall = static_cast<float>(timer.secondsSinceCall);
        timer.secondsSinceCall = 0;
        const auto function = timer.function;  // a copy, because the callback may delete the timer
        callTimer(*timer.node, function, sinceLastCall);
    });
}

}  // namespace engine
