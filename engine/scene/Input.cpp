// Collects touches, keys and typed text. Once per frame, `Input::deliver` passes them to the listeners.
#include <algorithm>
#include <iterator>
#include <memory>
#include <variant>

#include "engine/scene/Finger.h"

namespace engine {
namespace {

// --- Input that waits for the next frame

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
    static auto* state = new InputState;  // never deleted, so that it outlives all static objects
    return *state;
}

std::shared_ptr<Finger> findFinger(int id) {
    for (const auto& finger : input().fingers) {
        if (finger->getTouch()->getID() == id) return finger;
    }
    return nullptr;
}

// --- Touches

auto handlerFor(const AllTouchesListener& listener, TouchPhase phase) {
    switch (phase) {
        case TouchPhase::Began: return listener.onTouchesBegan;
        case TouchPhase::Moved: return listener.onTouchesMoved;
        case TouchPhase::Ended: return listener.onTouchesEnded;
        default: return listener.onTouchesCancelled;
    }
}

void callAllTouchesListeners(const std::vector<std::shared_ptr<Finger>>& fingers, TouchPhase phase) {
    std::vector<Touch*> touches;
    for (const auto& finger : fingers) {
        if (!finger->isSwallowed()) touches.push_back(finger->getTouch());
    }
    if (touches.empty()) return;
    for (const auto& attached : ListenerSearch<AllTouchesListener>::run()) {
        if (!attached.isActive()) continue;
        const auto handler = handlerFor(*attached.listener, phase);
        if (handler) handler(touches, attached.createEvent());
    }
}

// `Input::cancelTouches` can be called while listeners are running, so it only marks the touches. This
// function ends them.
void endMarkedTouches() {
    const auto isMarked = [](const auto& finger) { return finger->isMarkedCancelled(); };
    std::vector<std::shared_ptr<Finger>> cancelled;
    std::ranges::copy_if(input().fingers, std::back_inserter(cancelled), isMarked);
    std::erase_if(input().fingers, isMarked);
    for (const auto& finger : cancelled) finger->end(TouchPhase::Cancelled, input().recentTaps);
    callAllTouchesListeners(cancelled, TouchPhase::Cancelled);
}

std::shared_ptr<Finger> beginTouch(const TouchEvent& event) {
    if (const auto old = findFinger(event.id)) {  // the system did not report that the finger was lifted
        old->markCancelled();
        endMarkedTouches();
    }
    const auto finger = std::make_shared<Finger>(event.id, event.position);
    input().fingers.push_back(finger);
    finger->begin(input().recentTaps);
    return finger;
}

// Returns null if the finger is unknown, for example because its touch was cancelled.
std::shared_ptr<Finger> deliverTouch(const TouchEvent& event) {
    if (event.phase == TouchPhase::Began) return beginTouch(event);
    const auto finger = findFinger(event.id);
    if (!finger) return nullptr;
    if (event.phase == TouchPhase::Moved) {
        finger->move(event.position);
    } else {
        // Removed first, so that the touch does not end twice if a handler cancels all touches.
        std::erase(input().fingers, finger);
        finger->getTouch()->moveTo(event.position);
        finger->end(event.phase, input().recentTaps);
    }
    return finger;
}

// Returns the touch events from `start` on that an `AllTouchesListener` receives in one call: consecutive
// events with the same phase, at most one per finger.
std::vector<TouchEvent> findGroup(const std::vector<InputEvent>& events, size_t start) {
    std::vector<TouchEvent> group;
    for (size_t i = start; i < events.size(); ++i) {
        const auto* event = std::get_if<TouchEvent>(&events[i]);
        if (!event) break;
        const bool isOtherPhase = !group.empty() && event->phase != group.front().phase;
        const bool isKnownFinger = std::ranges::count(group, event->id, &TouchEvent::id) > 0;
        if (isOtherPhase || isKnownFinger) break;
        group.push_back(*event);
    }
    return group;
}

void deliverGroup(const std::vector<TouchEvent>& group) {
    std::vector<std::shared_ptr<Finger>> changed;
    for (const TouchEvent& event : group) {
        if (const auto finger = deliverTouch(event)) changed.push_back(finger);
        endMarkedTouches();
    }
    // Skips cancelled touches: their listeners have already received "cancelled", which must be the last
    // event.
    std::erase_if(changed, [](const auto& finger) { return finger->isMarkedCancelled(); });
    callAllTouchesListeners(changed, group.front().phase);
}

// --- Other events

// Returns false if the listener does not scroll anything at this position.
bool scroll(const AttachedTouchListener& attached, const WheelEvent& wheel) {
    const bool canReceive = attached.isActive() && attached.node->isShown() && attached.listener->onWheel;
    return canReceive && attached.listener->onWheel(wheel.position, wheel.points);
}

// With 0 points, `onWheel` scrolls nothing and only returns whether it could.
bool canScroll(const AttachedTouchListener& attached, Vec2 position) {
    return scroll(attached, {.position = position, .points = 0});
}

// Scrolls a view only if a finger could reach it. To find out whether a listener above the view would swallow
// a touch, a temporary touch is offered to the listeners and then cancelled, so that it clicks nothing. Only
// listeners that already act in `onTouchBegan` react to it.
void deliverWheel(const WheelEvent& wheel) {
    const auto listeners = ListenerSearch<TouchListener>::run();
    if (std::ranges::none_of(listeners, [&](const auto& view) { return canScroll(view, wheel.position); }))
        return;
    constexpr int temporaryId = -2;  // not used by any finger or by the mouse
    Finger finger(temporaryId, wheel.position);
    for (const auto& attached : listeners) {
        if (scroll(attached, wheel)) break;
        finger.offer(attached);
        if (finger.isSwallowed()) break;
    }
    finger.cancel();
}

void deliverKey(const KeyEvent& key) {
    for (const auto& attached : ListenerSearch<KeyListener>::run()) {
        const auto handler = attached.listener->onKeyReleased;  // a copy, because it may remove its listener
        if (attached.isActive() && handler) handler(key.code, attached.createEvent());
    }
}

void deliverText(const TextEvent& event) {
    if (!Input::hasTextReader()) return;
    const RefPtr<Node> keptAlive(input().textOwner.get());  // the call may close the text field
    const Input::TextReader reader = event.isComposed ? input().onComposedLetters : input().onText;
    if (reader) reader(event.text);
}

void deliverOther(const InputEvent& event) {
    if (const auto* wheel = std::get_if<WheelEvent>(&event)) deliverWheel(*wheel);
    if (const auto* key = std::get_if<KeyEvent>(&event)) deliverKey(*key);
    if (const auto* text = std::get_if<TextEvent>(&event)) deliverText(*text);
}

}  // namespace

// --- Functions for the director

void Input::deliver(float frameSeconds) {
    InputState& state = input();
    state.recentTaps.advance(frameSeconds);
    endMarkedTouches();
    if (state.undelivered.empty()) return;
    std::vector<InputEvent> events;
    events.swap(state.undelivered);
    for (size_t i = 0; i < events.size();) {
        if (std::holds_alternative<TouchEvent>(events[i])) {
            const std::vector<TouchEvent> touches = findGroup(events, i);
            deliverGroup(touches);
            i += touches.size();
        } else {
            deliverOther(events[i]);
            ++i;
        }
    }
}

void Input::reset() {
    InputState& state = input();
    state.undelivered.clear();
    state.fingers.clear();
    state.recentTaps = {};
    setTextReader(nullptr, nullptr);
}

// --- Functions for the host and for tests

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
    for (const auto& finger : input().fingers) finger->markCancelled();  // see `endMarkedTouches`
}

void Input::takeOver(Touch* touch, Node* owner) {
    const auto finger = findFinger(touch->getID());
    if (finger && finger->getTouch() == touch) finger->cancelForAllExcept(owner);
}

// --- The open text field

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

}  // namespace engine
