#pragma once

#include <vector>

#include "engine/scene/ListenerSearch.h"

namespace engine {

// The listeners that existed when a touch began, and how far down the touch has got. Later, this tells which
// listeners have become reachable since then.
class ListenersAtTouch {
public:
    ListenersAtTouch() = default;
    ListenersAtTouch(Vec2 position, const TouchListeners& all);

    // Must be called when the touch is offered to the listener with this index. A touch is offered from top
    // to bottom, until one of the listeners swallows it.
    void setOffered(size_t index) { offeredCount = index + 1; }

    Vec2 getPosition() const { return position; }
    // True if the listener is new, or if something that covered it has disappeared. `current` contains all
    // listeners that exist now.
    bool hasBecomeReachable(const TouchListener* listener, const TouchListeners& current) const;

private:
    struct Entry {
        WeakPtr<TouchListener> listener;
        bool isCover;  // prevented the touch from reaching anything below this listener
    };
    bool stillCovers(const Entry& cover, const TouchListeners& current) const;

    Vec2 position;
    std::vector<Entry> entries;  // from top to bottom
    size_t offeredCount = 0;     // the touch was offered to this many entries, starting at the top
};

// Recognises accidental second taps.
//
// Many people tap twice. If the first tap closes a box, the second one must not press the button behind the
// box. Therefore, a touch is accidental if it begins at the position of a recent tap, on a listener that has
// become reachable since that tap.
class RecentTaps {
public:
    void advance(float seconds);  // called once per frame
    double now() const { return seconds; }

    bool isAccidental(const AttachedTouchListener& touched, Vec2 position,
                      const TouchListeners& current) const;

    void add(const ListenersAtTouch&, double beganAt, TouchPhase end);

private:
    struct Tap {
        ListenersAtTouch listeners;
        double endedAt;
    };
    std::vector<Tap> taps;
    double seconds = 0;  // the time that has passed in all frames so far
};

}  // namespace engine
