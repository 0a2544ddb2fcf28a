// Actions that change a node's position, scale, rotation or opacity over time.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/scene/Actions.h"
#include "engine/scene/Node.h"

namespace engine {
namespace {

// The base class of these actions. `begin` is called right before the first change and stores the node's
// state, which other actions may have changed since the start. When the progress reaches 1, some actions set
// their final value directly, to avoid rounding errors.
class NodeChange : public ActionInterval {
public:
    explicit NodeChange(float seconds) { initWithDuration(seconds); }
    void startWithTarget(Node* node) override {
        ActionInterval::startWithTarget(node);
        isFirstUpdate = true;
    }
    void update(float progress) override {
        Node& node = *getTarget();
        if (isFirstUpdate) begin(node);
        isFirstUpdate = false;
        change(node, progress);
    }

protected:
    virtual void begin(Node&) {}
    virtual void change(Node&, float progress) = 0;

private:
    bool isFirstUpdate = true;
};

// A movement relative to the node's position. If something else moves the node in the meantime, both
// movements are added.
class Travel : public NodeChange {
public:
    using NodeChange::NodeChange;

protected:
    virtual Vec2 distanceAt(float progress) const = 0;  // from `shiftedStart`
    void begin(Node& node) override { shiftedStart = lastPosition = node.getPosition(); }
    void change(Node& node, float progress) override {
        const Vec2 movedByOthers = node.getPosition() - lastPosition;
        shiftedStart += movedByOthers;
        lastPosition = shiftedStart + distanceAt(progress);
        node.setPosition(lastPosition);
    }

    Vec2 shiftedStart;  // the start of the movement, shifted by all other movements of the node since then
    Vec2 lastPosition;
};

class MoveBy : public Travel {
public:
    MoveBy(float seconds, Vec2 distance) : Travel(seconds), distance(distance) {}
    Action* clone() const override { return autoreleased(new MoveBy(duration, distance)); }
    Action* reverse() const override { return autoreleased(new MoveBy(duration, -distance)); }

protected:
    Vec2 distanceAt(float progress) const override { return distance * progress; }

private:
    Vec2 distance;
};

// Moves the node to `end`. Other movements in the meantime are added, so the node then misses `end`.
class MoveTo : public Travel {
public:
    MoveTo(float seconds, Vec2 end) : Travel(seconds), end(end) {}
    Action* clone() const override { return autoreleased(new MoveTo(duration, end)); }

protected:
    void begin(Node& node) override {
        Travel::begin(node);
        start = shiftedStart;
    }
    Vec2 distanceAt(float progress) const override { return (end - start) * progress; }
    void change(Node& node, float progress) override {
        Travel::change(node, progress);
        const bool wasMovedByOthers = shiftedStart != start;
        if (progress >= 1 && !wasMovedByOthers) node.setPosition(end);  // without rounding errors
    }

private:
    Vec2 end, start;
};

class BezierBy : public Travel {
public:
    BezierBy(float seconds, Vec2 control1, Vec2 control2, Vec2 distance)
        : Travel(seconds), control1(control1), control2(control2), distance(distance) {}
    Action* clone() const override {
        return autoreleased(new BezierBy(duration, control1, control2, distance));
    }
    Action* reverse() const override {  // the same curve, seen from its end
        return autoreleased(new BezierBy(duration, control2 - distance, control1 - distance, -distance));
    }

protected:
    Vec2 distanceAt(float t) const override {
        const float rest = 1 - t;
        return control1 * (3 * t * rest * rest) + control2 * (3 * t * t * rest) + distance * (t * t * t);
    }

private:
    Vec2 control1, control2, distance;  // relative to the start
};

// Moves along a cardinal spline. The tangent at each point is parallel to the line from the previous point to
// the next one. Other movements of the node have no effect in the meantime, because the points are fixed
// positions.
class SplineTo : public NodeChange {
public:
    SplineTo(float seconds, std::vector<Vec2> points, float tension)
        : NodeChange(seconds), points(std::move(points)), tension(tension) {}
    Action* clone() const override { return autoreleased(new SplineTo(duration, points, tension)); }
    Action* reverse() const override {
        return autoreleased(
            new SplineTo(duration, std::vector<Vec2>(points.rbegin(), points.rend()), tension));
    }

protected:
    void change(Node& node, float progress) override {
        if (points.empty()) return;
        const int last = static_cast<int>(points.size()) - 1;
        // The node is between the points i and i + 1; t tells how far, from 0 to 1.
        const float pointsPassed = progress * static_cast<float>(last);
        const int i = std::min(static_cast<int>(pointsPassed), std::max(0, last - 1));
        const float t = pointsPassed - static_cast<float>(i), t2 = t * t, t3 = t2 * t;
        auto point = [&](int n) { return points[static_cast<size_t>(std::clamp(n, 0, last))]; };
        const float looseness = (1 - tension) / 2;
        const Vec2 startTangent = (point(i + 1) - point(i - 1)) * looseness;
        const Vec2 endTangent = (point(i + 2) - point(i)) * looseness;
        // A cubic Hermite curve
        node.setPosition(point(i) * (2 * t3 - 3 * t2 + 1) + startTangent * (t3 - 2 * t2 + t) +
                         point(i + 1) * (3 * t2 - 2 * t3) + endTangent * (t3 - t2));
    }

private:
    std::vector<Vec2> points;
    float tension;
};

class Scaling : public NodeChange {
public:
    using NodeChange::NodeChange;

protected:
    virtual Vec2 findEnd(Vec2 start) const = 0;
    void begin(Node& node) override {
        start = {node.getScaleX(), node.getScaleY()};
        end = findEnd(start);
    }
    void change(Node& node, float progress) override {
        const Vec2 scale = progress >= 1 ? end : start + (end - start) * progress;
        node.setScale(scale.x, scale.y);
    }

private:
    Vec2 start, end;
};

class ScaleTo : public Scaling {
public:
    ScaleTo(float seconds, Vec2 scale) : Scaling(seconds), scale(scale) {}
    Action* clone() const override { return autoreleased(new ScaleTo(duration, scale)); }

protected:
    Vec2 findEnd(Vec2) const override { return scale; }

private:
    Vec2 scale;
};

class ScaleBy : public Scaling {
public:
    ScaleBy(float seconds, Vec2 factor) : Scaling(seconds), factor(factor) {}
    Action* clone() const override { return autoreleased(new ScaleBy(duration, factor)); }
    Action* reverse() const override {
        return autoreleased(new ScaleBy(duration, Vec2(1 / factor.x, 1 / factor.y)));
    }

protected:
    Vec2 findEnd(Vec2 start) const override { return {start.x * factor.x, start.y * factor.y}; }

private:
    Vec2 factor;
};

class TurnBy : public NodeChange {
public:
    TurnBy(float seconds, float degrees) : NodeChange(seconds), degrees(degrees) {}
    Action* clone() const override { return autoreleased(new TurnBy(duration, degrees)); }
    Action* reverse() const override { return autoreleased(new TurnBy(duration, -degrees)); }

protected:
    void begin(Node& node) override { start = {node.getRotationSkewX(), node.getRotationSkewY()}; }
    void change(Node& node, float progress) override {
        node.setRotationSkew(start.x + degrees * progress, start.y + degrees * progress);
    }

private:
    Vec2 start;
    float degrees;
};

class TurnTo : public NodeChange {
public:
    TurnTo(float seconds, float end) : NodeChange(seconds), end(end) {}
    Action* clone() const override { return autoreleased(new TurnTo(duration, end)); }

protected:
    void begin(Node& node) override {
        start = {node.getRotationSkewX(), node.getRotationSkewY()};
        turn = {shorterTurnFrom(start.x), shorterTurnFrom(start.y)};
    }
    void change(Node& node, float progress) override {
        const Vec2 rotation = progress >= 1 ? Vec2(end, end) : start + turn * progress;
        node.setRotationSkew(rotation.x, rotation.y);
    }

private:
    // Returns a number from -180 (exclusive) to 180 (inclusive).
    float shorterTurnFrom(float from) const {
        const float degrees = std::fmod(end - from, 360.0f);
        if (degrees > 180) return degrees - 360;
        return degrees <= -180 ? degrees + 360 : degrees;
    }
    Vec2 start, turn;
    float end;
};

class FadeTo : public NodeChange {
public:
    FadeTo(float seconds, int end) : NodeChange(seconds), end(end) {}
    Action* clone() const override { return autoreleased(new FadeTo(duration, end)); }

protected:
    void begin(Node& node) override { start = node.getOpacity(); }
    void change(Node& node, float progress) override {
        node.setOpacity(start + static_cast<int>(std::lround(static_cast<float>(end - start) * progress)));
    }
    int getEnd() const { return end; }

private:
    int start = 0, end;
};

// Fades in (to 255) or out (to 0). Unlike `FadeTo`, it can be reversed.
class FadeInOrOut : public FadeTo {
public:
    using FadeTo::FadeTo;
    Action* clone() const override { return autoreleased(new FadeInOrOut(duration, getEnd())); }
    Action* reverse() const override { return autoreleased(new FadeInOrOut(duration, 255 - getEnd())); }
};

// Looks like a card that turns about its vertical axis. The node only becomes narrower and wider.
class Orbit : public NodeChange {
public:
    Orbit(float seconds, float startDegrees, float turnDegrees)
        : NodeChange(seconds), startDegrees(startDegrees), turnDegrees(turnDegrees) {}
    Action* clone() const override { return autoreleased(new Orbit(duration, startDegrees, turnDegrees)); }
    Action* reverse() const override {
        return autoreleased(new Orbit(duration, startDegrees + turnDegrees, -turnDegrees));
    }

protected:
    void change(Node& node, float progress) override {
        const float angle = (startDegrees + turnDegrees * progress) * std::numbers::pi_v<float> / 180;
        node.setWidthFactor(std::abs(std::cos(angle)));
    }

private:
    float startDegrees, turnDegrees;
};

}  // namespace

ActionInterval* moveTo(float seconds, Vec2 position) {
    return autoreleased(new MoveTo(seconds, position));
}

ActionInterval* moveBy(float seconds, Vec2 distance) {
    return autoreleased(new MoveBy(seconds, distance));
}

ActionInterval* scaleTo(float seconds, float x, float y) {
    return autoreleased(new ScaleTo(seconds, Vec2(x, y)));
}

ActionInterval* scaleTo(float seconds, float both) {
    return scaleTo(seconds, both, both);
}

ActionInterval* scaleBy(float seconds, float x, float y) {
    return autoreleased(new ScaleBy(seconds, Vec2(x, y)));
}

ActionInterval* scaleBy(float seconds, float both) {
    return scaleBy(seconds, both, both);
}

ActionInterval* turnTo(float seconds, float degrees) {
    return autoreleased(new TurnTo(seconds, degrees));
}

ActionInterval* turnBy(float seconds, float degrees) {
    return autoreleased(new TurnBy(seconds, degrees));
}

ActionInterval* fadeIn(float seconds) {
    return autoreleased(new FadeInOrOut(seconds, 255));
}

ActionInterval* fadeOut(float seconds) {
    return autoreleased(new FadeInOrOut(seconds, 0));
}

ActionInterval* fadeTo(float seconds, int opacity) {
    return autoreleased(new FadeTo(seconds, opacity));
}

ActionInterval* bezierBy(float seconds, Vec2 control1, Vec2 control2, Vec2 end) {
    return autoreleased(new BezierBy(seconds, control1, control2, end));
}

ActionInterval* splineTo(float seconds, std::vector<Vec2> points, float tension) {
    return autoreleased(new SplineTo(seconds, std::move(points), tension));
}

ActionInterval* orbit(float seconds, float startDegrees, float turnDegrees) {
    return autoreleased(new Orbit(seconds, startDegrees, turnDegrees));
}

}  // namespace engine
