#include "engine/scene/Scheduler.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

// An interval is over if less than this is missing, because sums of frame times are slightly inexact.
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

// Returns how many seconds an action, animation or timer has to advance in this frame, or `hasToWait`.
float Scheduler::secondsToRun(const Node& node, uint32_t startPhase, float frameSeconds) const {
    if (!node.running || node.paused) return hasToWait;
    // The current phase follows that of the scene change.
    const uint32_t firstPhase = std::max(startPhase, node.entryPhase);
    const bool hasJustStarted = firstPhase == phase;
    const bool cameWithNewScene = firstPhase == phase - 1;
    if (hasJustStarted) return hasToWait;
    // A new scene must not be drawn before its actions have set their first pose.
    return cameWithNewScene ? 0 : frameSeconds;
}

// In all loops below, entries that are removed by a callback become null, and new entries wait for the next
// frame.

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

// There may be thousands of actions, scattered all over memory. Loading the next ones early saves time.
void Scheduler::prefetchActions(size_t current) const {
    if (current + 8 >= actions.size()) return;
    __builtin_prefetch(actions[current + 8]);
    if (const Action* next = actions[current + 4]) __builtin_prefetch(next->host);
}

void Scheduler::stepActions(float seconds) {
    for (size_t i = 0, count = actions.size(); i < count; ++i) {
        prefetchActions(i);
        if (!actions[i]) continue;
        const float passed = secondsToRun(*actions[i]->host, actions[i]->startPhase, seconds);
        if (passed == hasToWait) continue;
        const RefPtr<Node> node(actions[i]->host);
        const RefPtr<Action> action(actions[i]);
        const bool isFinished = action->step(passed).has_value();
        const bool wasStopped = actions[i] != action;
        if (isFinished && !wasStopped) stop(action);
    }
    actions.closeGaps();

    for (size_t i = 0, count = animated.size(); i < count; ++i) {
        if (!animated[i]) continue;
        const float passed = secondsToRun(*animated[i], animated[i]->animationPhase, seconds);
        if (passed == hasToWait) continue;
        const RefPtr<Node> node(animated[i]);
        node->animate(passed);
    }
    animated.closeGaps();
}

void Scheduler::setAnimated(Node& node, bool on) {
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
    if (NodeTimer* known = findTimer(node.tasks.get(), function)) {
        const bool changesList = (known->interval > 0) != (interval > 0);
        if (changesList) listOf(*known).remove(*known);
        known->interval = interval;
        if (changesList) listOf(*known).add(*known);
        return;
    }
    auto& timers = createIfMissing(node.tasks).timers;
    timers.push_back(std::make_unique<NodeTimer>(
        NodeTimer{.node = &node, .function = function, .interval = interval, .startPhase = phase}));
    listOf(*timers.back()).add(*timers.back());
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
    for (size_t i = 0, count = everyFrame.size(); i < count; ++i) {
        NodeTimer* timer = everyFrame[i];
        if (!timer) continue;
        const float passed = secondsToRun(*timer->node, timer->startPhase, seconds);
        if (passed == hasToWait) continue;
        timer->startPhase = phase;  // if the call gives the timer an interval, that starts in the next frame
        const RefPtr<Node> node(timer->node);
        const auto function = timer->function;  // a copy, because the call may delete the timer
        callTimer(*node, function, passed);
    }
    everyFrame.closeGaps();
}

void Scheduler::stepTimersWithInterval(float seconds) {
    for (size_t i = 0, count = withInterval.size(); i < count; ++i) {
        NodeTimer* timer = withInterval[i];
        if (!timer) continue;
        const float passed = secondsToRun(*timer->node, timer->startPhase, seconds);
        if (passed == hasToWait) continue;
        timer->secondsSinceDue += passed;
        timer->secondsSinceCall += passed;
        if (timer->secondsSinceDue + toleranceSeconds < timer->interval) continue;
        // After a long frame, a timer is called only once, but the next calls are still due at whole
        // intervals.
        timer->secondsSinceDue =
            std::fmod(timer->secondsSinceDue + toleranceSeconds, timer->interval) - toleranceSeconds;
        const auto sinceLastCall = static_cast<float>(timer->secondsSinceCall);
        timer->secondsSinceCall = 0;
        const RefPtr<Node> node(timer->node);
        const auto function = timer->function;
        callTimer(*node, function, sinceLastCall);
    }
    withInterval.closeGaps();
}

}  // namespace engine
