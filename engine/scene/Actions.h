#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/base/Callback.h"
#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

namespace engine {

class Node;

// Something that a node does by and by. It dies with its node.
//
// A time is over when less than half a millisecond of it is missing, and what a step leaves over goes
// into the next one of its sequence, so that long chains stay exact. An action that is in use already, on
// a node or inside another action, is cloned where it is used again.
class Action : public Ref {
public:
    // What `step` returns while there is more to do.
    static constexpr float unfinished = -1;

    int getTag() const { return tag; }
    void setTag(int value) { tag = value; }
    Node* getTarget() const { return target; }

    virtual Action* clone() const = 0;                   // handed out, like all results here
    virtual Action* reverse() const { return nullptr; }  // null: there is no way back
    // Once for each run, before its first step. An override calls the base first.
    virtual void startWithTarget(Node* node) {
        target = node;
        ++life;
    }
    // Moves on by `seconds`; returns what of them was left over (a hair below 0 at worst), or `unfinished`.
    virtual float step(float seconds) = 0;
    virtual void stop() {
        target = nullptr;
        ++life;
    }
    // Whole length in seconds; infinite for what never ends.
    virtual float getDuration() const { return 0; }

    // For who wants to run it: itself, or a clone when it is in use.
    Action* claim();
    void giveBack() { used = false; }

protected:
    // Changes with every start and stop: after a call from inside a step it tells whether to go on.
    unsigned getLife() const { return life; }

private:
    friend class Scheduler;
    Node* target = nullptr;
    Node* host = nullptr;  // on which the scheduler runs it
    Action* nextOfHost = nullptr;
    uint32_t since = 0;
    int slot = -1;
    int tag = -1;
    unsigned life = 0;
    bool used = false;
};

// An action of a set length. `update` gets its progress, from 0 to 1; the last call is exactly 1.
class ActionInterval : public Action {
public:
    bool initWithDuration(float seconds);
    float getDuration() const override { return duration; }
    void startWithTarget(Node*) override;
    float step(float seconds) override;
    virtual void update(float progress) = 0;

protected:
    float duration = 0;
    double elapsed = 0;
};

// A new action of this class and length, handed out.
template <class T>
T* makeAction(float seconds) {
    auto* action = new T;
    action->initWithDuration(seconds);
    return handOut(action);
}

// An action that is over at once.
class ActionInstant : public ActionInterval {};

// --- Making them. Lists may be of any length, empty too; null entries are left out.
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
ActionInstant* call(const Callback& callback);  // gets the node as sender
ActionInstant* show();
ActionInstant* hide();
ActionInstant* removeSelf();

ActionInterval* moveTo(float seconds, Vec2 place);
ActionInterval* moveBy(float seconds, Vec2 way);
ActionInterval* scaleTo(float seconds, float x, float y);
ActionInterval* scaleTo(float seconds, float both);
ActionInterval* scaleBy(float seconds, float x, float y);
ActionInterval* scaleBy(float seconds, float both);
ActionInterval* turnTo(float seconds, float degrees);  // the shorter way
ActionInterval* turnBy(float seconds, float degrees);
ActionInterval* fadeIn(float seconds);
ActionInterval* fadeOut(float seconds);
ActionInterval* fadeTo(float seconds, int opacity);

ActionInterval* easeIn(ActionInterval* action, float rate);  // progress to the power of `rate`
ActionInterval* easeExponentialIn(ActionInterval* action);
// Control points and end count from the start.
ActionInterval* bezierBy(float seconds, Vec2 control1, Vec2 control2, Vec2 end);
// Through all points; tension 0 is the smoothest.
ActionInterval* splineTo(float seconds, std::vector<Vec2> points, float tension);
// A turn about the upright axis, in degrees: the drawn width follows the cosine, the scale stays.
ActionInterval* orbit(float seconds, float from, float by);

}  // namespace engine
