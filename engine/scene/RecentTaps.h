#pragma once

#include <vector>

#include "engine/scene/ListenerSearch.h"

namespace engine {

// The listeners that a touch could reach when it began.
class ReachableListeners {
public:
    ReachableListeners() = default;
    ReachableListeners(Vec2 position, const TouchListeners& all);

    // Must be called when the touch is offered to the listener with this index. It is offered from top to
    // bottom, until one of the listeners swallows it.
    void setOffered(size_t index) { offeredCount = index + 1; }

    Vec2 getPosition() const { return position; }
    // Listeners that were covered count as reachable if everything above them is still there. `current`
    // contains all listeners that exist now.
    bool contain(const TouchListener* listener, const TouchListeners& current) const;

private:
    struct Entry {
        WeakPtr<TouchListener> listener;
        bool isCover;  // kept the touch from everything below it
    };
    bool stillCovers(const Entry& cover, const TouchListeners& current) const;

    Vec2 position;
    std::vector<Entry> entries;  // from top to bottom
    size_t offeredCount = 0;     // the touch was offered to this many entries, starting at the top
};

// Recognises accidental second taps. Many people tap twice. If the first tap closes a box, the second one
// must not press the button behind it. So a touch at the position of a recent tap is accidental if it would
// reach something that the recent tap could not have reached.
class RecentTaps {
public:
    void advance(float seconds);  // called once per frame
    double now() const { return seconds; }

    bool isAccidental(const AttachedTouchListener& touched, Vec2 position,
                      const TouchListeners& current) const;

    // Adds a tap. If it ended normally, it replaces the taps that had ended before it began, but not those
    // that other fingers have made in the meantime. Cancelled taps replace nothing: for example, when a box
    // opens, it cancels the touch of a finger that rests on the screen.
    void add(const ReachableListeners&, double beganAt, TouchPhase end);

private:
    struct Tap {
        ReachableListeners reachable;
        double endedAt;
    };
    std::vector<Tap> taps;
    double seconds = 0;  // the time that has passed in all frames so far
};

}  // namespace engine
