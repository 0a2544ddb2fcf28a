#pragma once

#include "engine/scene/RecentTaps.h"

namespace engine {

// A finger on the screen, and the listeners that have claimed its touch, called claimers. Only the claimers
// receive the other events of the touch.
//
// An accidental second tap is ignored, so it has no claimers. But if the finger is then dragged, the scroll
// views at its position can still claim the touch.
class Finger {
public:
    Finger(int id, Vec2 position) : touch(owned(new Touch(id, position))) {}

    Touch* getTouch() const { return touch; }
    bool isSwallowed() const { return isSwallowedByClaimer || isIgnored; }  // no other listener receives it

    // Offers the touch to all listeners, starting with the node that is drawn on top.
    void begin(const RecentTaps&);
    void offer(const AttachedTouchListener&);  // calls `onTouchBegan`, which can claim the touch
    void move(Vec2 position);
    void end(TouchPhase, RecentTaps&);  // also remembers the touch as a tap, unless the finger was dragged
    void cancel();
    void cancelForAllExcept(Node* owner);

    // Marks the touch as cancelled, even while one of its handlers is running. The claimers receive
    // "cancelled" soon afterwards, but no other event of this touch.
    void markCancelled() { markedCancelled = true; }
    bool isMarkedCancelled() const { return markedCancelled; }

private:
    void ignoreUntilDragged(const TouchListeners& all);
    void offerToScrollViews();
    bool isDraggedTo(Vec2 position) const;
    void callClaimers(TouchPhase) const;

    RefPtr<Touch> touch;
    ListenersAtTouch listenersAtStart;
    double startTime = 0;  // see `RecentTaps::now`
    TouchListeners claimers;
    bool isSwallowedByClaimer = false;
    bool markedCancelled = false;
    bool isIgnored = false;      // an accidental second tap
    TouchListeners scrollViews;  // can claim an ignored touch when the finger is dragged
};

}  // namespace engine
