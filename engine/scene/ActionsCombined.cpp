// Actions that consist of other actions, which are called their parts: sequences, actions that run together,
// and repetitions.
//
// When a part ends, it returns how many seconds of the frame are left over. These seconds go to the next
// part. For example, if a wait of 0.01 s ends in a frame of 0.016 s, the next part starts with 0.006 s.
#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "engine/scene/Actions.h"
#include "engine/scene/Node.h"

namespace engine {
namespace {

// The base class of combined actions. They are run with `step`, except by easings, which call `update`.
class Composite : public ActionInterval {
public:
    ~Composite() override {
        for (Action* part : parts) part->unclaim();
    }
    std::optional<float> step(float seconds) override { return advance(seconds); }
    // Converts the progress to seconds, which are never negative because none of our easings moves backwards.
    void update(float progress) override {
        const double newElapsed = progress * static_cast<double>(duration);
        const double passed = newElapsed - elapsed;
        elapsed = newElapsed;
        advance(static_cast<float>(passed));
    }
    void stop() override {
        for (Action* part : parts) {
            if (part->getTarget()) part->stop();
        }
        ActionInterval::stop();
    }

protected:
    // Continues the action. Returns the unused part of `seconds`, or nothing if the action has not ended.
    virtual std::optional<float> advance(float seconds) = 0;

    // Returns true if a part has stopped or restarted this whole action, for example by removing the node.
    // `run` is the run number from before the part was continued.
    bool wasInterrupted(unsigned run) const { return run != getRunNumber(); }

    // Continues a part. Returns the seconds that are left after its end, or nothing if it is still running or
    // has interrupted this action.
    std::optional<float> stepPart(Action* part, float seconds) {
        const unsigned run = getRunNumber();
        const std::optional<float> secondsLeft = part->step(seconds);
        return wasInterrupted(run) ? std::nullopt : secondsLeft;
    }
    // An action can be used in only one place, so `claim` may return a clone.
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
    // True if a part has paused the node or removed it from the scene. The following parts then have to wait.
    bool mustWait() const { return getTarget()->isPaused() || !getTarget()->isRunning(); }

    RefVector<Action> parts;
};

class Sequence : public Composite {
public:
    explicit Sequence(const std::vector<Action*>& steps) {
        for (Action* part : steps) {
            add(part);
            if (part) duration += part->getDuration();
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
        while (current < parts.size()) {
            Action* part = parts[current];
            if (!hasCurrentStarted) part->startWithTarget(getTarget());
            hasCurrentStarted = true;
            const std::optional<float> secondsLeft = stepPart(part, seconds);
            if (!secondsLeft) return std::nullopt;
            part->stop();
            seconds = *secondsLeft;
            hasCurrentStarted = false;
            ++current;
            const bool isLastPart = current == parts.size();
            if (!isLastPart && mustWait()) return std::nullopt;  // the next part starts in a later frame
        }
        return seconds;
    }

private:
    size_t current = 0;
    bool hasCurrentStarted = false;
};

// In each frame, all parts advance by the same time, even if one of them pauses the node.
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
            const std::optional<float> secondsLeft = stepPart(parts[i], seconds);
            // `stepPart` also returns nothing if the part is still running, but only an interruption stops
            // the others.
            if (wasInterrupted(run)) return std::nullopt;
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
        const float once = repeated() ? repeated()->getDuration() : 0;
        duration = isEndless() ? std::numeric_limits<float>::infinity() : once * static_cast<float>(times);
    }
    Action* clone() const override {
        return autoreleased(new Repeat(repeated() ? repeated()->clone() : nullptr, times));
    }
    Action* reverse() const override {
        Action* reversed = repeated() ? repeated()->reverse() : nullptr;
        return reversed ? autoreleased(new Repeat(reversed, times)) : nullptr;
    }
    void startWithTarget(Node* node) override {
        Composite::startWithTarget(node);
        roundsDone = 0;
        if (repeated()) repeated()->startWithTarget(node);
    }

protected:
    std::optional<float> advance(float seconds) override {
        Action* part = repeated();
        if (!part && isEndless()) return std::nullopt;
        if (!part || roundsDone == times) return seconds;
        while (true) {
            const std::optional<float> secondsLeft = stepPart(part, seconds);
            if (!secondsLeft) return std::nullopt;
            part->stop();
            if (!isEndless()) ++roundsDone;
            if (roundsDone == times) return secondsLeft;
            part->startWithTarget(getTarget());
            // If a part takes no time and is repeated forever, it runs once per frame. Otherwise, this loop
            // would never end.
            const bool takesNoTime = !(part->getDuration() > 0);
            if (mustWait() || (isEndless() && takesNoTime)) return std::nullopt;
            seconds = *secondsLeft;
        }
    }

private:
    bool isEndless() const { return times == endless; }
    Action* repeated() const { return parts.empty() ? nullptr : parts[0]; }

    int times;           // 0 or more, or `endless`
    int roundsDone = 0;  // not counted if the action is endless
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

}  // namespace engine
