#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/scene/Actions.h"
#include "engine/scene/Node.h"

namespace engine {

// A member function of a node that is called in every frame or after every interval.
struct NodeTimer {
    Node* node;
    Method<float> function;  // null: `Node::update`
    double interval;         // seconds; 0: every frame
    uint32_t startPhase;
    int index = -1;               // in the scheduler's list
    double secondsSinceDue = 0;   // since the last call was due
    double secondsSinceCall = 0;  // since the last call, which may have been late
};

// The actions and timers of a node.
struct NodeTasks {
    std::vector<Action*> actions;
    std::vector<std::unique_ptr<NodeTimer>> timers;
};

// A list that callbacks may change during a loop over it. Every entry knows its own index, so it can be
// removed without a search. Removing an entry leaves a gap, which is null. After the loop, call `closeGaps`.
template <class Entry, int Entry::* index>
class ListWithGaps {
public:
    size_t size() const { return entries.size(); }
    Entry* operator[](size_t i) const { return entries[i]; }

    void add(Entry& entry) {
        entry.*index = static_cast<int>(entries.size());
        entries.push_back(&entry);
    }
    void remove(Entry& entry) {
        entries[static_cast<size_t>(entry.*index)] = nullptr;
        entry.*index = -1;
    }
    void closeGaps() {
        size_t kept = 0;
        for (size_t i = 0; i < entries.size(); ++i) {
            if (!entries[i]) continue;
            if (kept != i) {
                entries[kept] = entries[i];
                entries[kept]->*index = static_cast<int>(kept);
            }
            ++kept;
        }
        entries.resize(kept);
    }

private:
    std::vector<Entry*> entries;
};

// Runs the actions, animations and timers of all nodes, each kind in the order in which they were started.
//
// When does a new action take its first step?
// - Normally in the next frame. This also applies to all actions of a node that has just entered the scene.
// - If the node has entered together with a new scene, already in the same frame, but with 0 seconds. This
//   sets the node's first pose before the scene is drawn.
// The same rules apply to animations and timers.
//
// To tell these cases apart, each frame has two phases with consecutive numbers, first the scene change, then
// the steps. Actions remember the phase in which they were started.
class Scheduler {
public:
    static Scheduler& get();

    // --- Called once per frame, in this order
    void beginSceneChange() { ++phase; }
    void endSceneChange() { ++phase; }
    void step(float seconds);

    // --- Called by nodes
    void enter(Node& node) { node.entryPhase = phase; }
    void run(Node&, Action*);
    void stop(Action*);
    void stopActions(Node&);
    void schedule(Node&, Node::TimerFunction, float interval);
    void unschedule(Node&, Node::TimerFunction);
    void unscheduleAll(Node&);
    void setAnimated(Node&, bool on);

private:
    using TimerList = ListWithGaps<NodeTimer, &NodeTimer::index>;

    static Node& nodeOf(const Action& action) { return *action.host; }
    static Node& nodeOf(const NodeTimer& timer) { return *timer.node; }
    static Node& nodeOf(Node& animated) { return animated; }
    static uint32_t startPhaseOf(const Action& action) { return action.startPhase; }
    static uint32_t startPhaseOf(const NodeTimer& timer) { return timer.startPhase; }
    static uint32_t startPhaseOf(const Node& animated) { return animated.animationPhase; }

    std::optional<float> secondsToStep(const Node&, uint32_t startPhase, float frameSeconds) const;
    template <class List, class Step>
    void stepEach(List&, float frameSeconds, Step);
    void stepActions(float seconds);
    void stepAnimations(float seconds);
    void stepTimersOfEveryFrame(float seconds);
    void stepTimersWithInterval(float seconds);
    void prefetchActions(size_t current) const;
    void setInterval(NodeTimer&, float interval);
    TimerList& listOf(const NodeTimer& timer) { return timer.interval > 0 ? withInterval : everyFrame; }

    uint32_t phase = 1;  // grows by 2 in every frame
    ListWithGaps<Action, &Action::index> actions;
    ListWithGaps<Node, &Node::animatedIndex> animated;
    TimerList everyFrame, withInterval;
};

}  // namespace engine
