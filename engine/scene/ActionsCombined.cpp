// Actions that consist of other actions, easings, and actions without a duration.
#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "engine/scene/Actions.h"
#include "engine/scene/Node.h"

namespace engine {
namespace {

// `claim`, `clone` and `reverse` return actions of the same type as the original.
ActionInterval* asInterval(Action* action) {
    return static_cast<ActionInterval*>(action);
}

// --- Actions that consist of other actions

// Runs its parts with `step` instead of `update`, so that time left over from one part goes to the next. An
// easing around this action only calls `update`, which converts the progress to seconds. All our easings only
// move forwards, so these seconds are never negative.
class Composite : public ActionInterval {
public:
    ~Composite() override {
        for (Action* part : parts) part->unclaim();
    }
    void update(float progress) override {
        const double newElapsed = progress * static_cast<double>(duration);
        const double passed = newElapsed - elapsed;
        elapsed = newElapsed;
        advance(static_cast<float>(passed));
    }
    std::optional<float> step(float seconds) override { return advance(seconds); }
    void stop() override {
        for (Action* part : parts) {
            if (part->getTarget()) part->stop();
        }
        ActionInterval::stop();
    }

protected:
    virtual std::optional<float> advance(float seconds) = 0;  // see `Action::step`

    void add(Action* part) {
        if (part) parts.pushBack(part->claim());
    }
    std::vector<Action*> clones() const {
        std::vector<Action*> copies;
        for (Action* part : parts) copies.push_back(part->clone());
        return copies;
    }
    // Returns nothing if one of the parts cannot be reversed.
    std::optional<std::vector<Action*>> reversedParts() const {
        std::vector<Action*> reversed;
        for (Action* part : parts) reversed.push_back(part->reverse());
        if (std::ranges::count(reversed, nullptr)) return std::nullopt;
        return reversed;
    }
    // Whether a part has paused the node or removed it from the scene. The remaining parts then have to wait.
    bool mustWait() const { return getTarget()->isPaused() || !getTarget()->isRunning(); }

    RefVector<Action> parts;
};

class Sequence : public Composite {
public:
    explicit Sequence(const std::vector<Action*>& steps) {
        for (Action* step : steps) {
            add(step);
            if (step) duration += step->getDuration();
        }
    }
    Action* clone() const override { return autoreleased(new Sequence(clones())); }
    Action* reverse() const override {
        auto reversed = reversedParts();
        if (!reversed) return nullptr;
        std::ranges::reverse(*reversed);
        return autoreleased(new Sequence(*reversed));
    }
    void startWithTarget(Node* node) override {
        Composite::startWithTarget(node);
        current = 0;
        hasCurrentStarted = false;
    }

protected:
    std::optional<float> advance(float seconds) override {
        const unsigned run = getRunNumber();
        while (current < parts.size()) {
            Action* part = parts[current];
            if (!hasCurrentStarted) part->startWithTarget(getTarget());
            hasCurrentStarted = true;
            const std::optional<float> secondsLeft = part->step(seconds);
            const bool wasStopped = run != getRunNumber();  // the whole sequence, by the part
            if (wasStopped || !secondsLeft) return std::nullopt;
            part->stop();
            seconds = *secondsLeft;
            hasCurrentStarted = false;
            ++current;
            if (current < parts.size() && mustWait()) return std::nullopt;
        }
        return seconds;
    }

private:
    size_t current = 0;
    bool hasCurrentStarted = false;
};

class Together : public Composite {
public:
    explicit Together(const std::vector<Action*>& actions) {
        for (Action* action : actions) {
            add(action);
            if (action) duration = std::max(duration, action->getDuration());
        }
    }
    Action* clone() const override { return autoreleased(new Together(clones())); }
    Action* reverse() const override {
        const auto reversed = reversedParts();
        return reversed ? autoreleased(new Together(*reversed)) : nullptr;
    }
    void startWithTarget(Node* node) override {
        Composite::startWithTarget(node);
        isPartFinished.assign(parts.size(), false);
        for (Action* part : parts) part->startWithTarget(node);
    }

protected:
    std::optional<float> advance(float seconds) override {
        const unsigned run = getRunNumber();
        float leastSecondsLeft = seconds;
        bool isFinished = true;
        for (size_t i = 0; i < parts.size(); ++i) {
            if (isPartFinished[i]) continue;
            const std::optional<float> secondsLeft = parts[i]->step(seconds);
            const bool wasStopped = run != getRunNumber();
            if (wasStopped) return std::nullopt;
            if (!secondsLeft) {
                isFinished = false;
                continue;
            }
            isPartFinished[i] = true;
            parts[i]->stop();
            leastSecondsLeft = std::min(leastSecondsLeft, *secondsLeft);
        }
        if (!isFinished) return std::nullopt;
        return leastSecondsLeft;
    }

private:
    std::vector<bool> isPartFinished;
};

class Repeat : public Composite {
public:
    static constexpr int endless = -1;

    Repeat(Action* action, int times) : times(times) {
        add(action);
        const float once = parts.empty() ? 0 : parts[0]->getDuration();
        duration = isEndless() ? std::numeric_limits<float>::infinity() : once * static_cast<float>(times);
    }
    Action* clone() const override {
        return autoreleased(new Repeat(parts.empty() ? nullptr : parts[0]->clone(), times));
    }
    Action* reverse() const override {
        Action* reversed = parts.empty() ? nullptr : parts[0]->reverse();
        return reversed ? autoreleased(new Repeat(reversed, times)) : nullptr;
    }
    void startWithTarget(Node* node) override {
        Composite::startWithTarget(node);
        roundsLeft = times;
        if (!parts.empty()) parts[0]->startWithTarget(node);
    }

protected:
    std::optional<float> advance(float seconds) override {
        if (parts.empty() && isEndless()) return std::nullopt;
        if (parts.empty() || roundsLeft == 0) return seconds;
        const unsigned run = getRunNumber();
        while (true) {
            const std::optional<float> secondsLeft = parts[0]->step(seconds);
            const bool wasStopped = run != getRunNumber();
            if (wasStopped || !secondsLeft) return std::nullopt;
            parts[0]->stop();
            if (!isEndless()) --roundsLeft;
            if (roundsLeft == 0) return secondsLeft;
            parts[0]->startWithTarget(getTarget());
            // An endless action without a duration runs once per frame. Otherwise this loop would never end.
            const bool takesNoTime = !(parts[0]->getDuration() > 0);
            if (mustWait() || (isEndless() && takesNoTime)) return std::nullopt;
            seconds = *secondsLeft;
        }
    }

private:
    bool isEndless() const { return times == endless; }

    int times;  // 0 or more, or `endless`
    int roundsLeft = 0;
};

// --- Easings

// Changes the speed of another action: `curve` converts the progress in time to the progress of the action.
// If the action is reversed, the curve is mirrored, so that the movement looks the same backwards.
class EasedAction : public ActionInterval {
public:
    using Curve = float (*)(float progress, float rate);

    enum Direction { Forwards, Backwards };

    EasedAction(ActionInterval* action, Curve curve, float rate, Direction direction = Forwards)
        : curve(curve), rate(rate), direction(direction) {
        inner = asInterval(action->claim());
        initWithDuration(inner->getDuration());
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
        if (progress >= 1) {
            inner->update(1);
        } else if (direction == Forwards) {
            inner->update(curve(progress, rate));
        } else {
            inner->update(1 - curve(1 - progress, rate));
        }
    }

private:
    RefPtr<ActionInterval> inner;
    Curve curve;
    float rate;
    Direction direction;
};

float power(float progress, float rate) {
    return std::pow(progress, rate);
}

float exponential(float progress, float) {
    return progress <= 0 ? 0 : std::exp2(10 * (progress - 1));
}

// --- Waiting, and actions without a duration

class Wait : public ActionInterval {
public:
    explicit Wait(float seconds) { initWithDuration(seconds); }
    Action* clone() const override { return autoreleased(new Wait(duration)); }
    Action* reverse() const override { return clone(); }
    void update(float) override {}
};

class Call : public ActionInstant {
public:
    explicit Call(std::function<void(Node*)> function) : function(std::move(function)) {}
    Action* clone() const override { return autoreleased(new Call(function)); }
    Action* reverse() const override { return clone(); }
    void update(float) override {
        if (function) function(getTarget());
    }

private:
    std::function<void(Node*)> function;
};

class Show : public ActionInstant {
public:
    explicit Show(bool visible) : visible(visible) {}
    Action* clone() const override { return autoreleased(new Show(visible)); }
    Action* reverse() const override { return autoreleased(new Show(!visible)); }
    void update(float) override { getTarget()->setVisible(visible); }

private:
    bool visible;
};

}  // namespace

ActionInterval* sequence(const Actions& steps) {
    return autoreleased(new Sequence(steps));
}

ActionInterval* together(const Actions& actions) {
    return autoreleased(new Together(actions));
}

ActionInterval* repeat(Action* action, int times) {
    return autoreleased(new Repeat(action, std::max(0, times)));
}

ActionInterval* forever(Action* action) {
    return autoreleased(new Repeat(action, Repeat::endless));
}

ActionInterval* wait(float seconds) {
    return autoreleased(new Wait(seconds));
}

ActionInstant* call(std::function<void()> function) {
    return autoreleased(new Call([function = std::move(function)](Node*) {
        if (function) function();
    }));
}

ActionInstant* callWithNode(std::function<void(Node*)> function) {
    return autoreleased(new Call(std::move(function)));
}

ActionInstant* call(const Callback& callback) {
    return autoreleased(new Call([callback](Node* node) { callback(node); }));
}

ActionInstant* show() {
    return autoreleased(new Show(true));
}

ActionInstant* hide() {
    return autoreleased(new Show(false));
}

ActionInstant* removeSelf() {
    return autoreleased(new Call([](Node* node) { node->removeFromParent(); }));
}

ActionInterval* easeIn(ActionInterval* action, float rate) {
    return autoreleased(new EasedAction(action, power, rate));
}

ActionInterval* easeExponentialIn(ActionInterval* action) {
    return autoreleased(new EasedAction(action, exponential, 0.0f));
}

}  // namespace engine
