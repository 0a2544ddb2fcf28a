#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "engine/base/Callback.h"
#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

namespace engine {

class Node;

// A change that a node goes through over time, for example a movement. Start it with `Node::runAction`; it
// ends at the latest when the node is destroyed.
//
// An action can run in only one place at a time. If it is already running on a node or is part of another
// action, a clone takes its place.
//
// An action ends when less than half a millisecond of its duration is left. Inside a sequence, the rest of
// the frame's time goes to the next action, so that long sequences stay exact.
class Action : public Ref {
public:
    int getTag() const { return tag; }
    void setTag(int value) { tag = value; }
    Node* getTarget() const { return target; }

    // All functions in this file return autoreleased actions.
    virtual Action* clone() const = 0;
    virtual Action* reverse() const { return nullptr; }  // null if the action cannot be reversed
    // Called at the start of each run, before the first step. An override must call the base version first.
    virtual void startWithTarget(Node* node) {
        target = node;
        ++runNumber;
    }
    // Continues the action by `seconds`. Returns the unused part of `seconds` if the action has ended,
    // otherwise nothing. Rounding errors can make the result slightly negative.
    virtual std::optional<float> step(float seconds) = 0;
    virtual void stop() {
        target = nullptr;
        ++runNumber;
    }
    virtual float getDuration() const { return 0; }  // in seconds; infinite if the action never ends

    // Returns this action and marks it as in use. If it is in use already, returns a clone instead.
    Action* claim();
    void unclaim() { isClaimed = false; }

protected:
    // Changes with every start and stop. If the number has changed after a callback, the callback has stopped
    // or restarted this action, and the current step must not continue.
    unsigned getRunNumber() const { return runNumber; }

private:
    friend class Scheduler;
    Node* target = nullptr;
    Node* host = nullptr;     // the scheduler runs the action on this node; null for parts of other actions
    uint32_t startPhase = 0;  // see Scheduler
    int index = -1;           // in the scheduler's list
    int tag = -1;
    unsigned runNumber = 0;
    bool isClaimed = false;
};

// An action with a fixed duration. `update` receives the progress, from 0 to 1. In the last call, it is
// exactly 1, so that rounding errors do not matter.
class ActionInterval : public Action {
public:
    bool initWithDuration(float seconds);
    float getDuration() const override { return duration; }
    void startWithTarget(Node*) override;
    std::optional<float> step(float seconds) override;
    virtual void update(float progress) = 0;

protected:
    float duration = 0;
    double elapsed = 0;
};

// Creates an action of class T with this duration.
template <class T>
T* makeAction(float seconds) {
    auto* action = new T;
    action->initWithDuration(seconds);
    return autoreleased(action);
}

// An action without a duration.
class ActionInstant : public ActionInterval {};

// --- Functions that create actions. Lists may be empty, and null entries are skipped.
using Actions = std::vector<Action*>;

ActionInterval* sequence(const Actions& steps);
ActionInterval* together(const Actions& actions);
template <class... More>
ActionInterval* sequence(Action* first, Action* second, More*... more) {
    return sequence(Actions{first, second, more...});
}
template <class... More>
ActionInterval* together(Action* first, Action* second, More*... more) {
    return together(Actions{first, second, more...});
}
ActionInterval* repeat(Action* action, int times);
ActionInterval* forever(Action* action);

ActionInterval* wait(float seconds);
ActionInstant* call(std::function<void()> function);
ActionInstant* callWithNode(std::function<void(Node*)> function);
ActionInstant* call(const Callback& callback);  // the callback receives the node as its sender
ActionInstant* show();
ActionInstant* hide();
ActionInstant* removeSelf();

ActionInterval* moveTo(float seconds, Vec2 position);
ActionInterval* moveBy(float seconds, Vec2 distance);
ActionInterval* scaleTo(float seconds, float x, float y);
ActionInterval* scaleTo(float seconds, float both);
ActionInterval* scaleBy(float seconds, float x, float y);
ActionInterval* scaleBy(float seconds, float both);
ActionInterval* turnTo(float seconds, float degrees);  // turns the shorter way round
ActionInterval* turnBy(float seconds, float degrees);
ActionInterval* fadeIn(float seconds);
ActionInterval* fadeOut(float seconds);
ActionInterval* fadeTo(float seconds, int opacity);

ActionInterval* easeIn(ActionInterval* action, float rate);  // progress to the power of `rate`
// The same backwards, so it starts fast and ends slowly.
ActionInterval* easeOut(ActionInterval* action, float rate);
ActionInterval* easeExponentialIn(ActionInterval* action);
// Moves along a Bézier curve. The points are relative to the node's position at the start.
ActionInterval* bezierBy(float seconds, Vec2 control1, Vec2 control2, Vec2 end);
// Moves through all points along a smooth curve. A tension of 0 is smoothest, 1 gives straight lines.
ActionInterval* splineTo(float seconds, std::vector<Vec2> points, float tension);
// Makes the node look as if it turned about its vertical axis, like a card that is flipped. At 0 degrees it
// has its full width, at 90 degrees it is invisible. The scale does not change.
ActionInterval* orbit(float seconds, float startDegrees, float turnDegrees);

}  // namespace engine
