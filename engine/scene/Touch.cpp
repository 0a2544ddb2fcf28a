#include "engine/scene/Touch.h"

#include <algorithm>
#include <memory>
#include <variant>

#include "engine/scene/RecentTaps.h"

namespace engine {
namespace {

constexpr float maxTapDistance = 10;  // points; a finger that moves further is being dragged
constexpr int wheelTouchId = -2;      // of the temporary touch in `deliverWheel`

bool acceptsTouches(const AttachedTouchListener& attached) {
    return attached.isActive() && attached.node->isShown() && attached.listener->onTouchBegan;
}

// A finger on the screen.
struct Finger {
    RefPtr<Touch> touch;
    ReachableListeners reachable;
    double landedAt = 0;       // see `RecentTaps::now`
    TouchListeners claimers;   // they receive the other events of this touch
    bool isSwallowed = false;  // by one of the claimers
    // The system has taken the touch, perhaps while its claimers are being called. `cancelLostTouches` tells
    // them.
    bool isLost = false;

    // --- For accidental second taps, which have no claimers
    bool isIgnored = false;
    TouchListeners scrollViews;  // if the finger is dragged, it is offered to these
};

struct TouchEvent {
    int id;
    TouchPhase phase;
    Vec2 position;
};
struct WheelEvent {
    Vec2 position;
    float points;
};
struct KeyEvent {
    int code;
};
struct TextEvent {
    std::string text;
    bool isComposed = false;  // the keyboard may still change it
};
using InputEvent = std::variant<TouchEvent, WheelEvent, KeyEvent, TextEvent>;

struct InputState {
    std::vector<InputEvent> undelivered;
    std::vector<std::shared_ptr<Finger>> fingers;
    RecentTaps recentTaps;
    WeakPtr<Node> textOwner;
    Input::TextReader onText, onComposedLetters;
};

InputState& input() {
    static auto* state = new InputState;
    return *state;
}

std::shared_ptr<Finger> findFinger(int id) {
    for (const auto& finger : input().fingers) {
        if (finger->touch->getID() == id) return finger;
    }
    return nullptr;
}

// --- Calling listeners. Handlers are copied first, because they may replace themselves.

RefPtr<Event> eventFor(Node* node) {
    return autoreleased(new Event(node));
}

// A node that is paused during a touch gets no movements. But it must know that the touch is over, so it gets
// "cancelled".
void callHandler(const AttachedTouchListener& claimer, Touch* touch, TouchPhase phase) {
    const bool isEnd = phase == TouchPhase::Ended || phase == TouchPhase::Cancelled;
    if (isEnd) {
        if (!claimer.node->isRunning() || !claimer.isStillAttached()) return;
        if (claimer.node->isPaused()) phase = TouchPhase::Cancelled;
    } else if (!claimer.isActive()) {
        return;
    }
    const TouchListener& listener = *claimer.listener;
    const auto handler = phase == TouchPhase::Moved   ? listener.onTouchMoved
                         : phase == TouchPhase::Ended ? listener.onTouchEnded
                                                      : listener.onTouchCancelled;
    if (handler) handler(touch, eventFor(claimer.node));
}

void callClaimers(const Finger& finger, TouchPhase phase) {
    const TouchListeners claimers = finger.claimers;
    for (const auto& claimer : claimers) {
        if (finger.isLost && phase != TouchPhase::Cancelled) return;
        // The handler of another claimer may have taken the touch over.
        const bool stillClaims = std::ranges::any_of(
            finger.claimers, [&](const auto& other) { return other.listener == claimer.listener; });
        if (stillClaims) callHandler(claimer, finger.touch, phase);
    }
}

void callAllTouchesListeners(const std::vector<std::shared_ptr<Finger>>& fingers, TouchPhase phase) {
    std::vector<Touch*> touches;
    for (const auto& finger : fingers) {
        if (!finger->isSwallowed) touches.push_back(finger->touch);
    }
    if (touches.empty()) return;
    for (const auto& attached : ListenerSearch<AllTouchesListener>::run()) {
        if (!attached.isActive()) continue;
        const AllTouchesListener& listener = *attached.listener;
        const auto handler = phase == TouchPhase::Began   ? listener.onTouchesBegan
                             : phase == TouchPhase::Moved ? listener.onTouchesMoved
                             : phase == TouchPhase::Ended ? listener.onTouchesEnded
                                                          : listener.onTouchesCancelled;
        if (handler) handler(touches, eventFor(attached.node));
    }
}

// --- Touches

// Calls `onTouchBegan`. Returns true if the listener claims the touch.
bool offer(Finger& finger, const AttachedTouchListener& attached) {
    if (!acceptsTouches(attached)) return false;
    const bool swallows = attached.listener->isSwallowTouches();  // before the handler changes it
    const auto handler = attached.listener->onTouchBegan;
    const bool isClaimed = handler(finger.touch, eventFor(attached.node));
    if (!isClaimed) return false;
    finger.claimers.push_back(attached);
    finger.isSwallowed = swallows;
    return true;
}

// Ends the touch for all listeners. If the finger is dragged later, it may still scroll the views at its
// position.
void ignore(Finger& finger, const TouchListeners& all) {
    callClaimers(finger, TouchPhase::Cancelled);
    finger.claimers.clear();
    finger.isIgnored = finger.isSwallowed = true;
    for (const auto& attached : all) {
        if (attached.listener->comesBeforeChildren()) finger.scrollViews.push_back(attached);
        if (covers(attached, finger.touch->getStartLocation())) return;
    }
}

void beginTouch(Finger& finger) {
    const Vec2 position = finger.touch->getLocation();
    TouchListeners all = ListenerSearch<TouchListener>::run();
    std::erase_if(all, [](const auto& attached) { return !acceptsTouches(attached); });
    finger.reachable = ReachableListeners(position, all);
    finger.landedAt = input().recentTaps.now();
    for (size_t i = 0; i < all.size(); ++i) {
        if (!acceptsTouches(all[i])) continue;
        if (input().recentTaps.isAccidental(all[i], position, all)) return ignore(finger, all);
        finger.reachable.setOffered(i);
        const bool isClaimed = offer(finger, all[i]);
        if (isClaimed && (finger.isSwallowed || finger.isLost)) return;
    }
}

bool isDragged(const Finger& finger, Vec2 position) {
    return position.distance(finger.touch->getStartLocation()) > maxTapDistance;
}

// An ignored finger was dragged, so now it may scroll.
void offerToScrollViews(Finger& finger) {
    const TouchListeners scrollViews = std::move(finger.scrollViews);
    finger.scrollViews.clear();
    for (const auto& attached : scrollViews) offer(finger, attached);
    finger.isSwallowed = true;
}

void rememberTap(const Finger& finger, TouchPhase end) {
    const bool isTap = !finger.isIgnored && !isDragged(finger, finger.touch->getLocation());
    if (isTap) input().recentTaps.add(finger.reachable, finger.landedAt, end);
}

void cancelLostTouches() {
    std::vector<std::shared_ptr<Finger>> lost;
    std::erase_if(input().fingers, [&](const auto& finger) {
        if (finger->isLost) lost.push_back(finger);
        return finger->isLost;
    });
    for (const auto& finger : lost) {
        rememberTap(*finger, TouchPhase::Cancelled);
        callClaimers(*finger, TouchPhase::Cancelled);
    }
    callAllTouchesListeners(lost, TouchPhase::Cancelled);
}

// Delivers one event to the claimers of the touch. Returns the finger, or null if the event has no effect.
std::shared_ptr<Finger> deliverTouch(const TouchEvent& event) {
    auto finger = findFinger(event.id);
    if (event.phase == TouchPhase::Began) {
        if (finger) {  // the system did not report that it was lifted
            finger->isLost = true;
            cancelLostTouches();
        }
        finger = std::make_shared<Finger>();
        finger->touch = owned(new Touch(event.id, event.position));
        input().fingers.push_back(finger);
        beginTouch(*finger);
        return finger;
    }
    if (!finger) return nullptr;
    if (event.phase == TouchPhase::Moved && !finger->scrollViews.empty()) {
        if (!isDragged(*finger, event.position)) return nullptr;
        offerToScrollViews(*finger);
    }
    finger->touch->moveTo(event.position);
    if (event.phase != TouchPhase::Moved) {
        std::erase(input().fingers, finger);
        rememberTap(*finger, event.phase);
    }
    callClaimers(*finger, event.phase);
    return finger;
}

// Delivers consecutive events with the same phase, at most one per finger, so that `AllTouchesListener`
// receives them together. Returns the index of the next event.
size_t deliverTouches(const std::vector<InputEvent>& events, size_t start) {
    const TouchPhase phase = std::get<TouchEvent>(events[start]).phase;
    std::vector<std::shared_ptr<Finger>> changed;
    std::vector<int> ids;
    size_t i = start;
    for (; i < events.size(); ++i) {
        const auto* event = std::get_if<TouchEvent>(&events[i]);
        if (!event || event->phase != phase || std::ranges::count(ids, event->id)) break;
        ids.push_back(event->id);
        const auto finger = deliverTouch(*event);
        if (finger && !finger->isLost) changed.push_back(finger);
        cancelLostTouches();
    }
    callAllTouchesListeners(changed, phase);
    return i;
}

// --- Other events

// The wheel must not scroll a view that a finger could not reach, because something covers it. To find that
// out, a temporary touch is offered to the listeners above the view and cancelled afterwards.
void deliverWheel(const WheelEvent& wheel) {
    const auto listeners = ListenerSearch<TouchListener>::run();
    auto scrolls = [&](const AttachedTouchListener& attached, float points) {
        return attached.isActive() && attached.node->isShown() && attached.listener->onWheel &&
               attached.listener->onWheel(wheel.position, points);
    };
    constexpr float onlyAsk = 0;
    if (std::ranges::none_of(listeners, [&](const auto& attached) { return scrolls(attached, onlyAsk); }))
        return;
    Finger finger;
    finger.touch = owned(new Touch(wheelTouchId, wheel.position));
    for (const auto& attached : listeners) {
        if (scrolls(attached, wheel.points)) break;
        const bool isClaimed = offer(finger, attached);
        if (isClaimed && finger.isSwallowed) break;
    }
    callClaimers(finger, TouchPhase::Cancelled);
}

void deliverKey(const KeyEvent& key) {
    for (const auto& attached : ListenerSearch<KeyListener>::run()) {
        const auto handler = attached.listener->onKeyReleased;
        if (attached.isActive() && handler) handler(key.code, eventFor(attached.node));
    }
}

void deliverText(const TextEvent& event) {
    if (!Input::hasTextReader()) return;
    const RefPtr<Node> owner(input().textOwner.get());
    const Input::TextReader reader = event.isComposed ? input().onComposedLetters : input().onText;
    if (reader) reader(event.text);
}

}  // namespace

TouchListener* TouchListener::create() {
    return autoreleased(new TouchListener);
}

TouchListener* TouchListener::clone() const {
    return autoreleased(new TouchListener(*this));
}

AllTouchesListener* AllTouchesListener::create() {
    return autoreleased(new AllTouchesListener);
}

KeyListener* KeyListener::create() {
    return autoreleased(new KeyListener);
}

void Input::touch(int id, TouchPhase phase, Vec2 position) {
    input().undelivered.emplace_back(TouchEvent{id, phase, position});
}

void Input::wheel(Vec2 position, float points) {
    input().undelivered.emplace_back(WheelEvent{position, points});
}

void Input::key(int keyCode) {
    input().undelivered.emplace_back(KeyEvent{keyCode});
}

void Input::text(const std::string& typed) {
    input().undelivered.emplace_back(TextEvent{.text = typed});
}

void Input::composedText(const std::string& letters) {
    input().undelivered.emplace_back(TextEvent{.text = letters, .isComposed = true});
}

void Input::cancelTouches() {
    for (auto& finger : input().fingers) finger->isLost = true;
}

void Input::takeOver(Touch* touch, Node* owner) {
    const auto finger = findFinger(touch->getID());
    if (!finger || finger->touch != touch) return;
    TouchListeners losers;
    std::erase_if(finger->claimers, [&](const auto& claimer) {
        if (claimer.node == owner) return false;
        losers.push_back(claimer);
        return true;
    });
    for (const auto& loser : losers) callHandler(loser, touch, TouchPhase::Cancelled);
}

void Input::removeTextReader(Node* owner) {
    if (input().textOwner.get() == owner) setTextReader(nullptr, nullptr);
}

void Input::setTextReader(Node* owner, TextReader onText, TextReader onComposedLetters) {
    input().textOwner = owner;
    input().onText = std::move(onText);
    input().onComposedLetters = std::move(onComposedLetters);
}

bool Input::hasTextReader() {
    return input().textOwner.get() && input().onText;
}

Rect Input::getTextBox() {
    const Node* owner = input().textOwner.get();
    if (!owner) return {};
    const Size size = owner->getContentSize();
    const Vec2 lowerLeft = owner->convertToWorldSpace({});
    const Vec2 upperRight = owner->convertToWorldSpace({size.width, size.height});
    return {lowerLeft.x, lowerLeft.y, upperRight.x - lowerLeft.x, upperRight.y - lowerLeft.y};
}

void Input::reset() {
    InputState& state = input();
    state.undelivered.clear();
    state.fingers.clear();
    state.recentTaps = {};
    setTextReader(nullptr, nullptr);
}

void Input::deliver(float frameSeconds) {
    InputState& state = input();
    state.recentTaps.advance(frameSeconds);
    cancelLostTouches();
    if (state.undelivered.empty()) return;
    std::vector<InputEvent> events;
    events.swap(state.undelivered);
    for (size_t i = 0; i < events.size();) {
        if (std::holds_alternative<TouchEvent>(events[i])) {
            i = deliverTouches(events, i);
            continue;
        }
        if (const auto* wheel = std::get_if<WheelEvent>(&events[i])) deliverWheel(*wheel);
        if (const auto* key = std::get_if<KeyEvent>(&events[i])) deliverKey(*key);
        if (const auto* text = std::get_if<TextEvent>(&events[i])) deliverText(*text);
        ++i;
    }
}

}  // namespace engine
