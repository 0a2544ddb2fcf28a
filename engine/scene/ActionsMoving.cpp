// Actions that change a node's place, scale, angle and opacity over time.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/scene/Actions.h"
#include "engine/scene/Node.h"

namespace engine {
namespace {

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
    Action* clone() const override { return handOut(new MoveBy(duration, way)); }
    Action* reverse() const override { return handOut(new MoveBy(duration, -way)); }

protected:
    Vec2 wayAt(float progress) const override { return way * progress; }
    Vec2 way;
};

class MoveTo : public MoveBy {
public:
    MoveTo(float seconds, Vec2 end) : MoveBy(seconds, {}), end(end) {}
    Action* clone() const override { return handOut(new MoveTo(duration, end)); }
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
    Action* clone() const override { return handOut(new BezierBy(duration, control1, control2, end)); }
    Action* reverse() const override {
        return handOut(new BezierBy(duration, control2 - end, control1 - end, -end));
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
    Action* clone() const override { return handOut(new SplineTo(duration, points, tension)); }
    Action* reverse() const override {
        return handOut(new SplineTo(duration, std::vector<Vec2>(points.rbegin(), points.rend()), tension));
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
    Action* clone() const override { return handOut(new ScaleTo(duration, end)); }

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
    Action* clone() const override { return handOut(new ScaleBy(duration, factor)); }
    Action* reverse() const override {
        return handOut(new ScaleBy(duration, Vec2(1 / factor.x, 1 / factor.y)));
    }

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
    Action* clone() const override { return handOut(new TurnBy(duration, way)); }
    Action* reverse() const override { return handOut(new TurnBy(duration, -way)); }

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
    Action* clone() const override { return handOut(new TurnTo(duration, end)); }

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
    Action* clone() const override { return handOut(new FadeTo(duration, end)); }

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
    Action* clone() const override { return handOut(new FadeIn(duration, in)); }
    Action* reverse() const override { return handOut(new FadeIn(duration, !in)); }

private:
    bool in;
};

class Orbit : public ActionInterval {
public:
    Orbit(float seconds, float from, float by) : from(from), by(by) { initWithDuration(seconds); }
    Action* clone() const override { return handOut(new Orbit(duration, from, by)); }
    Action* reverse() const override { return handOut(new Orbit(duration, from + by, -by)); }
    void update(float progress) override {
        float angle = (from + by * progress) * std::numbers::pi_v<float> / 180;
        getTarget()->setDrawnWidth(std::abs(std::cos(angle)));
    }

private:
    float from, by;
};

}  // namespace

ActionInterval* moveTo(float seconds, Vec2 place) {
    return handOut(new MoveTo(seconds, place));
}

ActionInterval* moveBy(float seconds, Vec2 way) {
    return handOut(new MoveBy(seconds, way));
}

ActionInterval* scaleTo(float seconds, float x, float y) {
    return handOut(new ScaleTo(seconds, Vec2(x, y)));
}

ActionInterval* scaleTo(float seconds, float both) {
    return scaleTo(seconds, both, both);
}

ActionInterval* scaleBy(float seconds, float x, float y) {
    return handOut(new ScaleBy(seconds, Vec2(x, y)));
}

ActionInterval* scaleBy(float seconds, float both) {
    return scaleBy(seconds, both, both);
}

ActionInterval* turnTo(float seconds, float degrees) {
    return handOut(new TurnTo(seconds, degrees));
}

ActionInterval* turnBy(float seconds, float degrees) {
    return handOut(new TurnBy(seconds, degrees));
}

ActionInterval* fadeIn(float seconds) {
    return handOut(new FadeIn(seconds, true));
}

ActionInterval* fadeOut(float seconds) {
    return handOut(new FadeIn(seconds, false));
}

ActionInterval* fadeTo(float seconds, int opacity) {
    return handOut(new FadeTo(seconds, opacity));
}

ActionInterval* bezierBy(float seconds, Vec2 control1, Vec2 control2, Vec2 end) {
    return handOut(new BezierBy(seconds, control1, control2, end));
}

ActionInterval* splineTo(float seconds, std::vector<Vec2> points, float tension) {
    return handOut(new SplineTo(seconds, std::move(points), tension));
}

ActionInterval* orbit(float seconds, float from, float by) {
    return handOut(new Orbit(seconds, from, by));
}

}  // namespace engine
