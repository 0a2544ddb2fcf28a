#include "engine/scene/Actions.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "engine/scene/Node.h"

namespace engine {

Action* Action::claim() {
    Action* mine = this;
    if (used) {
        mine = clone();
        mine->tag = tag;
    }
    mine->used = true;
    return mine;
}

bool ActionInterval::initWithDuration(float seconds) {
    duration = std::max(0.0f, seconds);
    return true;
}

void ActionInterval::startWithTarget(Node* node) {
    Action::startWithTarget(node);
    elapsed = 0;
}

float ActionInterval::step(float seconds) {
    constexpr double tolerance = 0.0005;
    elapsed += seconds;
    double left = elapsed - duration;
    if (left < -tolerance) {
        update(static_cast<float>(std::max(0.0, elapsed / duration)));
        return unfinished;
    }
    update(1);
    return static_cast<float>(left);
}

namespace {

template <class T, class... Values>
T* handOut(Values&&... values) {
    auto* action = new T(std::forward<Values>(values)...);
    action->autorelease();
    return action;
}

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
    Action* clone() const override { return handOut<Sequence>(clones()); }
    Action* reverse() const override {
        std::vector<Action*> backwards;
        if (!reverses(backwards)) return nullptr;
        std::ranges::reverse(backwards);
        return handOut<Sequence>(backwards);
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
    Action* clone() const override { return handOut<Together>(clones()); }
    Action* reverse() const override {
        std::vector<Action*> backwards;
        return reverses(backwards) ? handOut<Together>(backwards) : nullptr;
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
        return handOut<Repeat>(parts.at(0) ? parts[0]->clone() : nullptr, times);
    }
    Action* reverse() const override {
        Action* back = parts.empty() ? nullptr : parts[0]->reverse();
        return back ? handOut<Repeat>(back, times) : nullptr;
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
        return handOut<Ease>(asInterval(inner->clone()), curve, rate, mirrored);
    }
    Action* reverse() const override {
        Action* back = inner->reverse();
        return back ? handOut<Ease>(asInterval(back), curve, rate, !mirrored) : nullptr;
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
    Action* clone() const override { return handOut<Wait>(duration); }
    Action* reverse() const override { return clone(); }
    void update(float) override {}
};

class Call : public ActionInstant {
public:
    explicit Call(std::function<void(Node*)> function) : function(std::move(function)) {}
    Action* clone() const override { return handOut<Call>(function); }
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
    Action* clone() const override { return handOut<Show>(visible); }
    Action* reverse() const override { return handOut<Show>(!visible); }
    void update(float) override { getTarget()->setVisible(visible); }

private:
    bool visible;
};

// --- What changes a node over time

// The start is taken when the action first moves, not when it is handed over.
class Change : public ActionInterval {
public:
    explicit Change(float seconds) { initWithDuration(seconds); }
    void startWithTarget(Node* node) override {
        ActionInterval::startWithTarget(node);
        fresh = true;
    }
    void update(float progress) override {
        Node& node = *getTarget();
        if (fresh) begin(node);
        fresh = false;
        change(node, progress);
    }

protected:
    virtual void begin(Node&) = 0;
    virtual void change(Node&, float progress) = 0;

private:
    bool fresh = true;
};

// A way from wherever the node is. What others move meanwhile is kept, so that several add up.
class Travel : public Change {
public:
    using Change::Change;

protected:
    virtual Vec2 wayAt(float progress) const = 0;
    void begin(Node& node) override { start = last = node.getPosition(); }
    void change(Node& node, float progress) override {
        Vec2 place = node.getPosition();
        if (place != last) start += place - last;
        last = start + wayAt(progress);
        node.setPosition(last);
    }

    Vec2 start, last;
};

class MoveBy : public Travel {
public:
    MoveBy(float seconds, Vec2 way) : Travel(seconds), way(way) {}
    Action* clone() const override { return handOut<MoveBy>(duration, way); }
    Action* reverse() const override { return handOut<MoveBy>(duration, -way); }

protected:
    Vec2 wayAt(float progress) const override { return way * progress; }
    Vec2 way;
};

class MoveTo : public MoveBy {
public:
    MoveTo(float seconds, Vec2 end) : MoveBy(seconds, {}), end(end) {}
    Action* clone() const override { return handOut<MoveTo>(duration, end); }
    Action* reverse() const override { return nullptr; }

protected:
    void begin(Node& node) override {
        MoveBy::begin(node);
        origin = start;
        way = end - start;
    }
    void change(Node& node, float progress) override {
        MoveBy::change(node, progress);
        if (progress >= 1 && start == origin) node.setPosition(end);  // exactly, when nobody else moved it
    }

private:
    Vec2 end, origin;
};

class BezierBy : public Travel {
public:
    BezierBy(float seconds, Vec2 control1, Vec2 control2, Vec2 end)
        : Travel(seconds), control1(control1), control2(control2), end(end) {}
    Action* clone() const override { return handOut<BezierBy>(duration, control1, control2, end); }
    Action* reverse() const override {
        return handOut<BezierBy>(duration, control2 - end, control1 - end, -end);
    }

protected:
    Vec2 wayAt(float t) const override {
        float rest = 1 - t;
        return control1 * (3 * t * rest * rest) + control2 * (3 * t * t * rest) + end * (t * t * t);
    }

private:
    Vec2 control1, control2, end;
};

// A cardinal spline: each point is left in the direction from the one before it to the one after it.
class SplineTo : public Change {
public:
    SplineTo(float seconds, std::vector<Vec2> points, float tension)
        : Change(seconds), points(std::move(points)), tension(tension) {}
    Action* clone() const override { return handOut<SplineTo>(duration, points, tension); }
    Action* reverse() const override {
        return handOut<SplineTo>(duration, std::vector<Vec2>(points.rbegin(), points.rend()), tension);
    }

protected:
    void begin(Node&) override {}
    void change(Node& node, float progress) override {
        if (points.empty()) return;
        int last = static_cast<int>(points.size()) - 1;
        float along = progress * static_cast<float>(last);
        int i = std::min(static_cast<int>(along), std::max(0, last - 1));
        float t = along - static_cast<float>(i), t2 = t * t, t3 = t2 * t;
        auto point = [&](int n) { return points[static_cast<size_t>(std::clamp(n, 0, last))]; };
        float bend = (1 - tension) / 2;
        Vec2 leaving = (point(i + 1) - point(i - 1)) * bend, arriving = (point(i + 2) - point(i)) * bend;
        node.setPosition(point(i) * (2 * t3 - 3 * t2 + 1) + leaving * (t3 - 2 * t2 + t) +
                         point(i + 1) * (3 * t2 - 2 * t3) + arriving * (t3 - t2));
    }

private:
    std::vector<Vec2> points;
    float tension;
};

class ScaleTo : public Change {
public:
    ScaleTo(float seconds, Vec2 end) : Change(seconds), end(end) {}
    Action* clone() const override { return handOut<ScaleTo>(duration, end); }

protected:
    void begin(Node& node) override { start = {node.getScaleX(), node.getScaleY()}; }
    void change(Node& node, float progress) override {
        Vec2 scale = progress >= 1 ? end : start + (end - start) * progress;
        node.setScale(scale.x, scale.y);
    }
    Vec2 start, end;
};

class ScaleBy : public ScaleTo {
public:
    ScaleBy(float seconds, Vec2 factor) : ScaleTo(seconds, {}), factor(factor) {}
    Action* clone() const override { return handOut<ScaleBy>(duration, factor); }
    Action* reverse() const override { return handOut<ScaleBy>(duration, Vec2(1 / factor.x, 1 / factor.y)); }

protected:
    void begin(Node& node) override {
        ScaleTo::begin(node);
        end = {start.x * factor.x, start.y * factor.y};
    }

private:
    Vec2 factor;
};

class TurnBy : public Change {
public:
    TurnBy(float seconds, float way) : Change(seconds), way(way) {}
    Action* clone() const override { return handOut<TurnBy>(duration, way); }
    Action* reverse() const override { return handOut<TurnBy>(duration, -way); }

protected:
    void begin(Node& node) override { start = {node.getRotationSkewX(), node.getRotationSkewY()}; }
    void change(Node& node, float progress) override {
        node.setRotationSkew(start.x + way * progress, start.y + way * progress);
    }

private:
    Vec2 start;
    float way;
};

class TurnTo : public Change {
public:
    TurnTo(float seconds, float end) : Change(seconds), end(end) {}
    Action* clone() const override { return handOut<TurnTo>(duration, end); }

protected:
    void begin(Node& node) override {
        start = {node.getRotationSkewX(), node.getRotationSkewY()};
        way = {shorterWay(start.x), shorterWay(start.y)};
    }
    void change(Node& node, float progress) override {
        Vec2 turn = progress >= 1 ? Vec2(end, end) : start + way * progress;
        node.setRotationSkew(turn.x, turn.y);
    }

private:
    float shorterWay(float from) const {
        float turn = std::fmod(end - from, 360.0f);
        if (turn > 180) return turn - 360;
        return turn <= -180 ? turn + 360 : turn;
    }
    Vec2 start, way;
    float end;
};

class FadeTo : public Change {
public:
    FadeTo(float seconds, int end) : Change(seconds), end(end) {}
    Action* clone() const override { return handOut<FadeTo>(duration, end); }

protected:
    void begin(Node& node) override { start = node.getOpacity(); }
    void change(Node& node, float progress) override {
        node.setOpacity(start + static_cast<int>(std::lround(static_cast<float>(end - start) * progress)));
    }

private:
    int start = 0, end;
};

class FadeIn : public FadeTo {
public:
    FadeIn(float seconds, bool in) : FadeTo(seconds, in ? 255 : 0), in(in) {}
    Action* clone() const override { return handOut<FadeIn>(duration, in); }
    Action* reverse() const override { return handOut<FadeIn>(duration, !in); }

private:
    bool in;
};

class Orbit : public ActionInterval {
public:
    Orbit(float seconds, float from, float by) : from(from), by(by) { initWithDuration(seconds); }
    Action* clone() const override { return handOut<Orbit>(duration, from, by); }
    Action* reverse() const override { return handOut<Orbit>(duration, from + by, -by); }
    void update(float progress) override {
        float angle = (from + by * progress) * std::numbers::pi_v<float> / 180;
        getTarget()->setDrawnWidth(std::abs(std::cos(angle)));
    }

private:
    float from, by;
};

}  // namespace

ActionInterval* sequence(const Actions& steps) {
    return handOut<Sequence>(steps);
}

ActionInterval* together(const Actions& actions) {
    return handOut<Together>(actions);
}

ActionInterval* repeat(Action* action, int times) {
    return handOut<Repeat>(action, std::max(0, times));
}

ActionInterval* forever(Action* action) {
    return handOut<Repeat>(action, Repeat::endless);
}

ActionInterval* wait(float seconds) {
    return handOut<Wait>(seconds);
}

ActionInstant* call(std::function<void()> function) {
    return handOut<Call>([function = std::move(function)](Node*) {
        if (function) function();
    });
}

ActionInstant* callWithNode(std::function<void(Node*)> function) {
    return handOut<Call>(std::move(function));
}

ActionInstant* call(const Callback& callback) {
    return handOut<Call>([callback](Node* node) { callback(node); });
}

ActionInstant* show() {
    return handOut<Show>(true);
}

ActionInstant* hide() {
    return handOut<Show>(false);
}

ActionInstant* removeSelf() {
    return handOut<Call>([](Node* node) { node->removeFromParent(); });
}

ActionInterval* moveTo(float seconds, Vec2 place) {
    return handOut<MoveTo>(seconds, place);
}

ActionInterval* moveBy(float seconds, Vec2 way) {
    return handOut<MoveBy>(seconds, way);
}

ActionInterval* scaleTo(float seconds, float x, float y) {
    return handOut<ScaleTo>(seconds, Vec2(x, y));
}

ActionInterval* scaleTo(float seconds, float both) {
    return scaleTo(seconds, both, both);
}

ActionInterval* scaleBy(float seconds, float x, float y) {
    return handOut<ScaleBy>(seconds, Vec2(x, y));
}

ActionInterval* scaleBy(float seconds, float both) {
    return scaleBy(seconds, both, both);
}

ActionInterval* turnTo(float seconds, float degrees) {
    return handOut<TurnTo>(seconds, degrees);
}

ActionInterval* turnBy(float seconds, float degrees) {
    return handOut<TurnBy>(seconds, degrees);
}

ActionInterval* fadeIn(float seconds) {
    return handOut<FadeIn>(seconds, true);
}

ActionInterval* fadeOut(float seconds) {
    return handOut<FadeIn>(seconds, false);
}

ActionInterval* fadeTo(float seconds, int opacity) {
    return handOut<FadeTo>(seconds, opacity);
}

ActionInterval* easeIn(ActionInterval* action, float rate) {
    return handOut<Ease>(action, power, rate, false);
}

ActionInterval* easeExponentialIn(ActionInterval* action) {
    return handOut<Ease>(action, exponential, 0.0f, false);
}

ActionInterval* bezierBy(float seconds, Vec2 control1, Vec2 control2, Vec2 end) {
    return handOut<BezierBy>(seconds, control1, control2, end);
}

ActionInterval* splineTo(float seconds, std::vector<Vec2> points, float tension) {
    return handOut<SplineTo>(seconds, std::move(points), tension);
}

ActionInterval* orbit(float seconds, float from, float by) {
    return handOut<Orbit>(seconds, from, by);
}

}  // namespace engine
