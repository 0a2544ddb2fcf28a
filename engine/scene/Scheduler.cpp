#include "engine/scene/Scheduler.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Actions.h"

namespace engine {
namespace {

constexpr double tolerance = 0.0005;

// Closes the gaps that stopping left, and tells the others their new places.
template <class T, class Place>
void closeGaps(std::vector<T*>& list, Place place) {
    size_t kept = 0;
    for (size_t i = 0; i < list.size(); ++i) {
        if (!list[i]) continue;
        if (kept != i) {
            list[kept] = list[i];
            place(*list[kept]) = static_cast<int>(kept);
        }
        ++kept;
    }
    list.resize(kept);
}

}  // namespace

Scheduler& Scheduler::get() {
    static auto* scheduler = new Scheduler;  // nodes may outlive every static object
    return *scheduler;
}

bool Scheduler::moves(const Node& node, uint32_t since, float& seconds) const {
    if (!node.running || node.paused) return false;
    uint32_t began = std::max(since, node.entered);
    if (began == now) return false;
    if (began == now - 1) seconds = 0;
    return true;
}

void Scheduler::run(Node& node, Action* action) {
    action->retain();
    action->host = &node;
    action->since = now;
    action->slot = static_cast<int>(actions.size());
    action->nextOfHost = nullptr;
    actions.push_back(action);
    Action** last = &node.firstAction;
    while (*last) last = &(*last)->nextOfHost;
    *last = action;
    action->startWithTarget(&node);
}

void Scheduler::stop(Action* action) {
    if (action->slot < 0) return;
    Action** link = &action->host->firstAction;
    while (*link != action) link = &(*link)->nextOfHost;
    *link = action->nextOfHost;
    actions[static_cast<size_t>(action->slot)] = nullptr;
    action->slot = -1;
    action->host = nullptr;
    action->giveBack();
    action->stop();
    action->release();
}

void Scheduler::stopActions(Node& node) {
    while (node.firstAction) stop(node.firstAction);
}

Action* Scheduler::nextAction(const Action& action) {
    return action.nextOfHost;
}

void Scheduler::stepActions(float seconds) {
    for (size_t i = 0, count = actions.size(); i < count; ++i) {
        if (i + 8 < count) {  // thousands of them lie all over the memory: fetch ahead
            __builtin_prefetch(actions[i + 8]);
            if (actions[i + 4]) __builtin_prefetch(actions[i + 4]->host);
        }
        if (!actions[i]) continue;
        float passed = seconds;
        if (!moves(*actions[i]->host, actions[i]->since, passed)) continue;
        RefPtr<Node> node(actions[i]->host);
        RefPtr<Action> action(actions[i]);
        float left = action->step(passed);
        if (left > Action::unfinished && actions[i] == action) stop(action);
    }
    closeGaps(actions, [](Action& action) -> int& { return action.slot; });

    for (size_t i = 0, count = animated.size(); i < count; ++i) {
        if (!animated[i]) continue;
        float passed = seconds;
        if (!moves(*animated[i], animated[i]->animatedSince, passed)) continue;
        RefPtr<Node> node(animated[i]);
        node->animate(passed);
    }
    closeGaps(animated, [](Node& node) -> int& { return node.animatedSlot; });
}

void Scheduler::animate(Node& node, bool on) {
    node.animatedSince = now;
    if (on == (node.animatedSlot >= 0)) return;
    if (on) {
        node.animatedSlot = static_cast<int>(animated.size());
        animated.push_back(&node);
    } else {
        animated[static_cast<size_t>(node.animatedSlot)] = nullptr;
        node.animatedSlot = -1;
    }
}

void Scheduler::list(TimerRun* timer) {
    auto& timers = listOf(*timer);
    timer->slot = static_cast<int>(timers.size());
    timers.push_back(timer);
}

void Scheduler::unlist(TimerRun* timer) {
    listOf(*timer)[static_cast<size_t>(timer->slot)] = nullptr;
}

TimerRun* Scheduler::find(const Node& node, Node::Timer function) const {
    TimerRun* timer = node.firstTimer;
    while (timer && !(timer->function == function)) timer = timer->nextOfNode;
    return timer;
}

void Scheduler::schedule(Node& node, Node::Timer function, float interval) {
    if (TimerRun* running = find(node, function)) {
        bool sameList = (running->interval > 0) == (interval > 0);
        if (!sameList) unlist(running);
        running->interval = interval;
        if (!sameList) list(running);
        return;
    }
    auto* timer = new TimerRun{.node = &node, .function = function, .interval = interval, .since = now};
    timer->nextOfNode = node.firstTimer;
    node.firstTimer = timer;
    list(timer);
}

void Scheduler::unschedule(Node& node, Node::Timer function) {
    TimerRun* timer = find(node, function);
    if (!timer) return;
    TimerRun** link = &node.firstTimer;
    while (*link != timer) link = &(*link)->nextOfNode;
    *link = timer->nextOfNode;
    unlist(timer);
    delete timer;
}

void Scheduler::unscheduleAll(Node& node) {
    while (node.firstTimer) unschedule(node, node.firstTimer->function);
}

void Scheduler::stepEveryFrame(float seconds) {
    for (size_t i = 0, count = everyFrame.size(); i < count; ++i) {
        TimerRun* timer = everyFrame[i];
        float passed = seconds;
        if (!timer || !moves(*timer->node, timer->since, passed)) continue;
        timer->since = now;  // given an interval in its call, it counts from the next frame on
        RefPtr<Node> node(timer->node);
        if (auto function = timer->function) {
            function.call(node, passed);
        } else {
            node->update(passed);
        }
    }
    closeGaps(everyFrame, [](TimerRun& timer) -> int& { return timer.slot; });
}

void Scheduler::stepIntervals(float seconds) {
    for (size_t i = 0, count = intervals.size(); i < count; ++i) {
        TimerRun* timer = intervals[i];
        float passed = seconds;
        if (!timer || !moves(*timer->node, timer->since, passed)) continue;
        timer->waited += passed;
        timer->sinceLastCall += passed;
        if (timer->waited + tolerance < timer->interval) continue;
        // A late frame gives one call; the beat stays.
        timer->waited = std::fmod(timer->waited + tolerance, timer->interval) - tolerance;
        auto since = static_cast<float>(timer->sinceLastCall);
        timer->sinceLastCall = 0;
        RefPtr<Node> node(timer->node);
        auto function = timer->function;
        function.call(node, since);
    }
    closeGaps(intervals, [](TimerRun& timer) -> int& { return timer.slot; });
}

}  // namespace engine
