#pragma once

#include <cstdint>
#include <vector>

#include "engine/scene/Node.h"

namespace engine {

class Action;

// A function of a node that is called by and by.
struct TimerRun {
    Node* node;
    Method<float> function;  // none: `Node::update`
    double interval, waited = 0, sinceLastCall = 0;
    uint32_t since;
    int slot = -1;
    TimerRun* nextOfNode = nullptr;
};

// Runs actions, animations and timers, each kind in the order of starting.
//
// What starts in a frame, or whose node enters then, first moves in the next one; only what comes in with
// its scene moves in the same frame, by 0 seconds. Moments are therefore counted in halves of a frame: an
// even one is the scene change, an odd one the rest. Stopping leaves a gap in its list, closed after the
// walk, so that everything may start and stop anything while it runs.
class Scheduler {
public:
    static Scheduler& get();

    void beginFrame() { ++now; }         // the scene change comes
    void beginMoving() { ++now; }        // the rest of the frame comes
    void stepActions(float seconds);     // and animations
    void stepEveryFrame(float seconds);  // timers without an interval
    void stepIntervals(float seconds);

    void entered(Node& node) { node.entered = now; }
    void run(Node&, Action*);
    void stop(Action*);
    void stopActions(Node&);
    void schedule(Node&, Node::Timer, float interval);
    void unschedule(Node&, Node::Timer);
    void unscheduleAll(Node&);
    void animate(Node&, bool on);

    static Action* firstAction(const Node& node) { return node.firstAction; }
    static Action* nextAction(const Action&);

private:
    bool moves(const Node&, uint32_t since, float& seconds) const;
    std::vector<TimerRun*>& listOf(const TimerRun& timer) {
        return timer.interval > 0 ? intervals : everyFrame;
    }
    void list(TimerRun*);
    void unlist(TimerRun*);
    TimerRun* find(const Node&, Node::Timer) const;

    uint32_t now = 1;
    std::vector<Action*> actions;
    std::vector<Node*> animated;
    std::vector<TimerRun*> everyFrame, intervals;
};

}  // namespace engine
