#pragma once

#include "engine/scene/RecentTaps.h"

namespace engine {

// A finger on the screen, and the listeners that have claimed its touch. Only they receive the other events
// of the touch.
//
// An accidental second tap is ignored, which means that it has no claimers. But if the finger is then
// dragged, it may still scroll the views at its position.
class Finger {
public:
    Finger(int id, Vec2 position) : touch(owned(new Touch(id, position))) {}

    Touch* getTouch() const { return touch; }
    bool isSwallowed() const { return swallowed; }  // by a claimer, or because the touch is ignored

    // Offers the touch to the listeners at its position, from the top of the screen to the bottom.
    void begin(const RecentTaps&);
    // Calls `onTouchBegan`. Returns true if the listener claims the touch.
    bool offer(const AttachedTouchListener&);
    void move(Vec2 position);
    void end(TouchPhase, RecentTaps&);  // also remembers the touch as a tap, unless the finger was dragged
    void cancel();
    void giveTo(Node* owner);  // cancels the touch for all claimers except this node

    // The system has cancelled the touch, perhaps while a handler of the touch is running. The claimers
    // receive "cancelled" soon afterwards, and no other event.
    void lose() { lost = true; }
    bool isLost() const { return lost; }

private:
    void ignore(const TouchListeners& all);
    void offerToScrollViews();
    bool isDraggedTo(Vec2 position) const;
    void callClaimers(TouchPhase) const;

    RefPtr<Touch> touch;
    ListenersAtTouch listenersAtStart;
    double landedAt = 0;  // see `RecentTaps::now`
    TouchListeners claimers;
    bool swallowed = false, lost = false, ignored = false;
    TouchListeners scrollViews;  // may claim an ignored touch when the finger is dragged
};

}  // namespace engine
