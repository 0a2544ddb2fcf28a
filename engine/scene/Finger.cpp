// Delivers one finger's touch to the listeners. A listener that claims the touch when it begins also receives
// its movements and its end.
#include "engine/scene/Finger.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace engine {
namespace {

constexpr float maxTapDistance = 10;  // points; a finger that moves further than this is dragging

bool acceptsTouches(const AttachedTouchListener& attached) {
    return attached.isActive() && attached.node->isShown() && attached.listener->onTouchBegan;
}

TouchListener::Handler handlerFor(TouchPhase phase, const TouchListener& listener) {
    if (phase == TouchPhase::Moved) return listener.onTouchMoved;
    if (phase == TouchPhase::Ended) return listener.onTouchEnded;
    return listener.onTouchCancelled;
}

// Tells a claimer that the touch has moved or ended. A paused node receives no movements, and "cancelled"
// instead of "ended".
void callHandler(const AttachedTouchListener& claimer, Touch* touch, TouchPhase phase) {
    if (phase == TouchPhase::Moved) {
        if (!claimer.isActive()) return;
    } else {
        if (!claimer.node->isRunning() || !claimer.isStillAttached()) return;
        if (claimer.node->isPaused()) phase = TouchPhase::Cancelled;
    }
    // A copy, because the handler may assign a new function to the listener
    const auto handler = handlerFor(phase, *claimer.listener);
    if (handler) handler(touch, claimer.createEvent());
}

}  // namespace

// --- The start of a touch

void Finger::begin(const RecentTaps& recentTaps) {
    const Vec2 position = touch->getLocation();
    TouchListeners all = ListenerSearch<TouchListener>::run();
    std::erase_if(all, [](const auto& attached) { return !acceptsTouches(attached); });
    listenersAtStart = ListenersAtTouch(position, all);  // `end` adds them to the recent taps
    startTime = recentTaps.now();
    for (size_t i = 0; i < all.size(); ++i) {
        if (!acceptsTouches(all[i])) continue;  // the previous listener may have hidden or removed its node
        if (recentTaps.isAccidental(all[i], position, all)) return ignoreUntilDragged(all);
        listenersAtStart.setReached(i);
        offer(all[i]);
        if (isSwallowed() || isMarkedCancelled()) return;
    }
}

void Finger::offer(const AttachedTouchListener& attached) {
    if (!acceptsTouches(attached)) return;
    // Read before the call, because the handler may change the listener
    const bool swallows = attached.listener->isSwallowTouches();
    const auto handler = attached.listener->onTouchBegan;
    const bool isClaimed = handler(touch, attached.createEvent());
    if (!isClaimed) return;
    claimers.push_back(attached);
    if (swallows) isSwallowedByClaimer = true;
}

// --- The other events of a touch

void Finger::move(Vec2 position) {
    const bool waitsForDrag = !scrollViews.empty();  // after an accidental second tap
    if (waitsForDrag) {
        if (!isDraggedTo(position)) return;
        offerToScrollViews();
    }
    touch->moveTo(position);
    callClaimers(TouchPhase::Moved);
}

bool Finger::isDraggedTo(Vec2 position) const {
    return position.distance(touch->getStartLocation()) > maxTapDistance;
}

void Finger::end(TouchPhase phase, RecentTaps& recentTaps) {
    const bool isTap = !isIgnored && !isDraggedTo(touch->getLocation());
    if (isTap) recentTaps.add(listenersAtStart, startTime, phase);
    callClaimers(phase);
}

void Finger::cancel() {
    callClaimers(TouchPhase::Cancelled);
}

void Finger::callClaimers(TouchPhase phase) const {
    const TouchListeners all = claimers;  // a copy, because handlers may call `cancelForAllExcept`
    for (const auto& claimer : all) {
        if (isMarkedCancelled() && phase != TouchPhase::Cancelled) return;
        const bool stillClaims = std::ranges::any_of(
            claimers, [&](const auto& other) { return other.listener == claimer.listener; });
        if (stillClaims) callHandler(claimer, touch, phase);
    }
}

void Finger::cancelForAllExcept(Node* owner) {
    const auto isOther = [owner](const auto& claimer) { return claimer.node != owner; };
    TouchListeners others;
    std::ranges::copy_if(claimers, std::back_inserter(others), isOther);
    std::erase_if(claimers, isOther);
    for (const auto& other : others) callHandler(other, touch, TouchPhase::Cancelled);
}

// --- Accidental second taps
//
// If a tap closes a box, a second tap soon afterwards must not press the button behind the box. `RecentTaps`
// recognises such a touch, and no listener receives it. But if the finger is dragged, the player wants to
// scroll, so the scroll views below the finger can still claim the touch.

// Cancels the touch for all claimers, and remembers the scroll views that the finger can reach.
void Finger::ignoreUntilDragged(const TouchListeners& all) {
    cancel();
    claimers.clear();
    isIgnored = true;
    for (const auto& attached : all) {
        const bool isScrollView = attached.listener->comesBeforeChildren();  // only scroll views use this
        if (isScrollView) scrollViews.push_back(attached);  // scroll views ignore touches outside their area
        const bool coversOthers = covers(attached, touch->getStartLocation());
        if (coversOthers) return;
    }
}

void Finger::offerToScrollViews() {
    for (const auto& view : std::exchange(scrollViews, {})) offer(view);
}

}  // namespace engine
