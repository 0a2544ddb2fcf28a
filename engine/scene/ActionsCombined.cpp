// Actions made of others, easings, and what is over at once.
#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/scene/Actions.h"
#include "engine/scene/Node.h"

namespace engine {
namespace {

ActionInterval* asInterval(Action* action) {
    return static_cast<ActionInterval*>(action);
}

// --- Actions made of others

// The parts are driven by `step`, so that what one leaves over can go into the next. Under an easing, which
// only tells the progress, the part of the whole length that is new since the last call is stepped.
class Composite : public ActionInterval {
public:
    ~Composite() override {
        for (Action* part : parts) part->giveBack();
    }
    void update(float progress) override {
        double until = progress * static_cast<double>(duration);
        double passed = until - elapsed;
        elapsed = until;
        advance(static_cast<float>(passed));
    }
    float step(float seconds) override { return advance(seconds); }
    void stop() override {
        for (Action* part : parts) {
            if (part->getTarget()) part->stop();
        }
        ActionInterval::stop();
    }

protected:
    virtual float advance(float seconds) = 0;

    void add(Action* part) {
        if (part) parts.pushBack(part->claim());
    }
    std::vector<Action*> clones() const {
        std::vector<Action*> copies;
        for (Action* part : parts) copies.push_back(part->clone());
        return copies;
    }
    // Empty when a part has no way back.
    bool reverses(std::vector<Action*>& backwards) const {
        for (Action* part : parts) backwards.push_back(part->reverse());
        return !std::ranges::count(backwards, nullptr);
    }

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
    Action* clone() const override { return handOut(new Sequence(clones())); }
    Action* reverse() const override {
        std::vector<Action*> backwards;
        if (!reverses(backwards)) return nullptr;
        std::ranges::reverse(backwards);
        return handOut(new Sequence(backwards));
    }
    void startWithTarget(Node* node) override {
        Composite::startWithTarget(node);
        current = 0;
        begun = false;
    }

protected:
    float advance(float seconds) override {
        unsigned life = getLife();
        while (current < parts.size()) {
            Action* part = parts[current];
            if (!begun) part->startWithTarget(getTarget());
            begun = true;
            float left = part->step(seconds);
            if (life != getLife() || left <= unfinished) return unfinished;
            part->stop();
            seconds = left;
            begun = false;
            ++current;
            // A call may have paused the node or taken it out of the scene: the rest waits.
            Node* node = getTarget();
            if (current < parts.size() && (node->isPaused() || !node->isRunning())) return unfinished;
        }
        return seconds;
    }

private:
    size_t current = 0;
    bool begun = false;
};

class Together : public Composite {
public:
    explicit Together(const std::vector<Action*>& actions) {
        for (Action* action : actions) {
            add(action);
            if (action) duration = std::max(duration, action->getDuration());
        }
    }
    Action* clone() const override { return handOut(new Together(clones())); }
    Action* reverse() const override {
        std::vector<Action*> backwards;
        return reverses(backwards) ? handOut(new Together(backwards)) : nullptr;
    }
    void startWithTarget(Node* node) override {
        Composite::startWithTarget(node);
        finished.assign(parts.size(), false);
        for (Action* part : parts) part->startWithTarget(node);
    }

protected:
    float advance(float seconds) override {
        unsigned life = getLife();
        float least = seconds;
        bool open = false;
        for (size_t i = 0; i < parts.size(); ++i) {
            if (finished[i]) continue;
            float left = parts[i]->step(seconds);
            if (life != getLife()) return unfinished;
            if (left <= unfinished) {
                open = true;
                continue;
            }
            finished[i] = true;
            parts[i]->stop();
            least = std::min(least, left);
        }
        return open ? unfinished : least;
    }

private:
    std::vector<bool> finished;
};

class Repeat : public Composite {
public:
    static constexpr int endless = -1;

    Repeat(Action* action, int times) : times(times) {
        add(action);
        float once = parts.empty() ? 0 : parts[0]->getDuration();
        duration = times == endless ? std::numeric_limits<float>::infinity()
                                    : once * static_cast<float>(std::max(0, times));
    }
    Action* clone() const override {
        return handOut(new Repeat(parts.at(0) ? parts[0]->clone() : nullptr, times));
    }
    Action* reverse() const override {
        Action* back = parts.empty() ? nullptr : parts[0]->reverse();
        return back ? handOut(new Repeat(back, times)) : nullptr;
    }
    void startWithTarget(Node* node) override {
        Composite::startWithTarget(node);
        done = 0;
        if (!parts.empty()) parts[0]->startWithTarget(node);
    }

protected:
    float advance(float seconds) override {
        unsigned life = getLife();
        while (!parts.empty() && done != times) {
            float left = parts[0]->step(seconds);
            if (life != getLife() || left <= unfinished) return unfinished;
            parts[0]->stop();
            if (times != endless && ++done >= times) return left;
            parts[0]->startWithTarget(getTarget());
            // What takes no time goes round once a frame.
            if (times == endless && !(parts[0]->getDuration() > 0)) return unfinished;
            Node* node = getTarget();
            if (node->isPaused() || !node->isRunning()) return unfinished;
            seconds = left;
        }
        return parts.empty() && times == endless ? unfinished : seconds;
    }

private:
    int times, done = 0;
};

// --- Easings

// Runs another action with a progress of its own. Backwards, the curve is mirrored in time.
class Ease : public ActionInterval {
public:
    using Curve = float (*)(float progress, float rate);

    Ease(ActionInterval* action, Curve curve, float rate, bool mirrored)
        : curve(curve), rate(rate), mirrored(mirrored) {
        inner = asInterval(action->claim());
        initWithDuration(inner->getDuration());
    }
    ~Ease() override { inner->giveBack(); }
    Action* clone() const override {
        return handOut(new Ease(asInterval(inner->clone()), curve, rate, mirrored));
    }
    Action* reverse() const override {
        Action* back = inner->reverse();
        return back ? handOut(new Ease(asInterval(back), curve, rate, !mirrored)) : nullptr;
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
        } else {
            inner->update(mirrored ? 1 - curve(1 - progress, rate) : curve(progress, rate));
        }
    }

private:
    RefPtr<ActionInterval> inner;
    Curve curve;
    float rate;
    bool mirrored;
};

float power(float progress, float rate) {
    return std::pow(progress, rate);
}

float exponential(float progress, float) {
    return progress <= 0 ? 0 : std::exp2(10 * (progress - 1));
}

// --- Instants and waiting

class Wait : public ActionInterval {
public:
    explicit Wait(float seconds) { initWithDuration(seconds); }
    Action* clone() const override { return handOut(new Wait(duration)); }
    Action* reverse() const override { return clone(); }
    void update(float) override {}
};

class Call : public ActionInstant {
public:
    explicit Call(std::function<void(Node*)> function) : function(std::move(function)) {}
    Action* clone() const override { return handOut(new Call(function)); }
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
    Action* clone() const override { return handOut(new Show(visible)); }
    Action* reverse() const override { return handOut(new Show(!visible)); }
    void update(float) override { getTarget()->setVisible(visible); }

private:
    bool visible;
};

}  // namespace

ActionInterval* sequence(const Actions& steps) {
    return handOut(new Sequence(steps));
}

ActionInterval* together(const Actions& actions) {
    return handOut(new Together(actions));
}

ActionInterval* repeat(Action* action, int times) {
    return handOut(new Repeat(action, std::max(0, times)));
}

ActionInterval* forever(Action* action) {
    return handOut(new Repeat(action, Repeat::endless));
}

ActionInterval* wait(float seconds) {
    return handOut(new Wait(seconds));
}

ActionInstant* call(std::function<void()> function) {
    return handOut(new Call([function = std::move(function)](Node*) {
        if (function) function();
    }));
}

ActionInstant* callWithNode(std::function<void(Node*)> function) {
    return handOut(new Call(std::move(function)));
}

ActionInstant* call(const Callback& callback) {
    return handOut(new Call([callback](Node* node) { callback(node); }));
}

ActionInstant* show() {
    return handOut(new Show(true));
}

ActionInstant* hide() {
    return handOut(new Show(false));
}

ActionInstant* removeSelf() {
    return handOut(new Call([](Node* node) { node->removeFromParent(); }));
}

ActionInterval* easeIn(ActionInterval* action, float rate) {
    return handOut(new Ease(action, power, rate, false));
}

ActionInterval* easeExponentialIn(ActionInterval* action) {
    return handOut(new Ease(action, exponential, 0.0f, false));
}

}  // namespace engine
