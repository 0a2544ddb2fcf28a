#pragma once

#include <vector>

#include "engine/scene/ListenerSearch.h"

namespace engine {

// The listeners that existed when a touch began, and how many of them the touch has reached. This shows later
// which listeners have become reachable since then.
class ListenersAtTouch {
public:
    ListenersAtTouch() = default;
    ListenersAtTouch(Vec2 position, const TouchListeners& all);

    // Must be called when the touch has reached the listener with this index. A touch reaches the listeners
    // from top to bottom, until one of them swallows it.
    void setReached(size_t index) { reachedCount = index + 1; }

    Vec2 getPosition() const { return position; }
    // True if the listener is new, or if something that covered it has disappeared. `current` contains all
    // listeners that exist now.
    bool hasBecomeReachable(const TouchListener* listener, const TouchListeners& current) const;

private:
    struct Entry {
        WeakPtr<TouchListener> listener;
        bool isCover;  // the listener blocks touches to all listeners below it
    };
    bool stillCovers(const Entry& cover, const TouchListeners& current) const;

    Vec2 position;
    std::vector<Entry> entries;  // from top to bottom
    size_t reachedCount = 0;     // how many entries the touch has reached, counted from the top
};

// Recognises accidental second taps.
//
// Many people tap twice. If the first tap closes a box, the second one must not press the button behind the
// box. Therefore, a touch is accidental if it begins at the position of a recent tap, on a listener that has
// become reachable since that tap.
class RecentTaps {
public:
    void advance(float seconds);  // called once per frame
    double now() const { return currentTime; }

    bool isAccidental(const AttachedTouchListener& touched, Vec2 position,
                      const TouchListeners& current) const;

    void add(const ListenersAtTouch&, double beganAt, TouchPhase end);

private:
    struct Tap {
        ListenersAtTouch listeners;
        double endedAt;
    };
    std::vector<Tap> taps;
    double currentTime = 0;  // the sum of the seconds of all frames so far
};

}  // namespace engine
