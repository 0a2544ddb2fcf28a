// Easings: actions that change the speed of another action.
#include <cassert>
#include <cmath>

#include "engine/scene/Actions.h"

namespace engine {
namespace {

// Safe because `claim`, `clone` and `reverse` return actions of the original's type.
ActionInterval* asInterval(Action* action) {
    return static_cast<ActionInterval*>(action);
}

// Changes the speed of another action: `curve` converts the progress in time to the progress of the action.
// If the action is reversed, the curve is mirrored, so that the movement looks the same backwards.
class EasedAction : public ActionInterval {
public:
    using Curve = float (*)(float progress, float rate);

    enum Direction { Forwards, Backwards };

    EasedAction(ActionInterval* action, Curve curve, float rate, Direction direction = Forwards)
        : curve(curve), rate(rate), direction(direction) {
        inner = asInterval(action->claim());  // a clone if the action is already in use
        initWithDuration(inner->getDuration());
        assert(std::isfinite(duration));  // endless actions have no progress, so they cannot be eased
    }
    ~EasedAction() override { inner->unclaim(); }
    Action* clone() const override {
        return autoreleased(new EasedAction(asInterval(inner->clone()), curve, rate, direction));
    }
    Action* reverse() const override {
        Action* reversed = inner->reverse();
        if (!reversed) return nullptr;
        return autoreleased(
            new EasedAction(asInterval(reversed), curve, rate, direction == Forwards ? Backwards : Forwards));
    }
    void startWithTarget(Node* node) override {
        ActionInterval::startWithTarget(node);
        inner->startWithTarget(node);
    }
    void stop() override {
        inner->stop();
        ActionInterval::stop();
    }
    void update(float progress) override {
        const bool isForwards = direction == Forwards;
        inner->update(isForwards ? curve(progress, rate) : 1 - curve(1 - progress, rate));
    }

private:
    RefPtr<ActionInterval> inner;
    Curve curve;
    float rate;
    Direction direction;
};

// Curves start at 0 and end at exactly 1.
float power(float progress, float rate) {
    return std::pow(progress, rate);
}

float exponential(float progress, float /*the rate is fixed*/) {
    return progress <= 0 ? 0 : std::exp2(10 * (progress - 1));
}

}  // namespace

ActionInterval* easeIn(ActionInterval* action, float rate) {
    return autoreleased(new EasedAction(action, power, rate));
}

ActionInterval* easeOut(ActionInterval* action, float rate) {
    return autoreleased(new EasedAction(action, power, rate, EasedAction::Backwards));
}

ActionInterval* easeExponentialIn(ActionInterval* action) {
    return autoreleased(new EasedAction(action, exponential, 0.0f));
}

}  // namespace engine
