#include "engine/scene/Touch.h"

#include <algorithm>
#include <memory>
#include <variant>

#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

namespace engine {
namespace {

// A listener and the node that it hangs on, both held while they are asked.
template <class Listener>
struct Asked {
    RefPtr<Node> node;
    RefPtr<Listener> listener;

    bool attached() const { return node->getListeners().contains(listener); }
    bool awake() const { return node->isRunning() && !node->isPaused() && attached(); }
};

constexpr int wheelFinger = -2;

// A finger on the screen, and who gets the rest of its touch.
struct Finger {
    RefPtr<Touch> touch;
    std::vector<Asked<TouchListener>> claimers;
    bool swallowed = false;
    bool lost = false;  // the system took it: its claimers have to hear of it
};

struct TouchEvent {
    int id;
    TouchPhase phase;
    Vec2 place;
};
struct WheelEvent {
    Vec2 place;
    float points;
};
struct KeyEvent {
    int code;
};
struct TextEvent {
    std::string typed;
    bool isUnderWay = false;
};
using InputEvent = std::variant<TouchEvent, WheelEvent, KeyEvent, TextEvent>;

struct InputState {
    std::vector<InputEvent> waiting;
    std::vector<std::shared_ptr<Finger>> fingers;
    WeakPtr<Node> reader;
    Input::TextReader read, readUnderWay;
};

InputState& input() {
    static auto* state = new InputState;
    return *state;
}

// All listeners of a kind in the order in which they are asked: what is drawn last comes first.
template <class Listener>
class Askers {
public:
    static std::vector<Asked<Listener>> find() {
        Askers askers;
        if (Node* scene = Director::getInstance()->getRunningScene()) askers.visit(scene);
        return std::move(askers.found);
    }

private:
    void visit(Node* node) {
        if (!node->isVisible()) return;
        const auto& children = node->getChildren();
        take(node, true);
        size_t i = children.size();
        for (; i > 0 && children[i - 1]->getLocalZOrder() >= 0; --i) visit(children[i - 1]);
        take(node, false);
        for (; i > 0; --i) visit(children[i - 1]);
    }

    void take(Node* node, bool first) {
        for (Ref* entry : node->getListeners()) {
            auto* listener = dynamic_cast<Listener*>(entry);
            if (listener && isAskedFirst(*listener) == first) found.push_back({node, listener});
        }
    }

    static bool isAskedFirst(const TouchListener& listener) { return listener.isAskedFirst(); }
    static bool isAskedFirst(const Ref&) { return false; }

    std::vector<Asked<Listener>> found;
};

RefPtr<Event> eventFor(Node* node) {
    return handOut(new Event(node));
}

std::shared_ptr<Finger> fingerOf(int id) {
    for (const auto& finger : input().fingers) {
        if (finger->touch->getID() == id) return finger;
    }
    return nullptr;
}

// Handlers are copied before they are called: they may replace themselves. Who was paused under the finger
// hears of its end all the same, or would wait for it for ever.
void tell(const Asked<TouchListener>& claimer, Touch* touch, TouchPhase phase) {
    const bool ends = phase == TouchPhase::Ended || phase == TouchPhase::Cancelled;
    if (claimer.node->isPaused() && ends) phase = TouchPhase::Cancelled;
    const bool hears = claimer.awake() || (ends && claimer.node->isRunning() && claimer.attached());
    if (!hears) return;
    const TouchListener& listener = *claimer.listener;
    auto handler = phase == TouchPhase::Moved   ? listener.onTouchMoved
                   : phase == TouchPhase::Ended ? listener.onTouchEnded
                                                : listener.onTouchCancelled;
    if (handler) handler(touch, eventFor(claimer.node));
}

void tellClaimers(const Finger& finger, TouchPhase phase) {
    auto claimers = finger.claimers;
    for (const auto& claimer : claimers) {
        if (finger.lost && phase != TouchPhase::Cancelled) return;
        // An earlier one may have taken the touch over.
        bool stillClaims = std::ranges::any_of(
            finger.claimers, [&](const auto& other) { return other.listener == claimer.listener; });
        if (stillClaims) tell(claimer, finger.touch, phase);
    }
}

bool claims(Finger& finger, const Asked<TouchListener>& asked) {
    if (!asked.awake() || !asked.node->isShown() || !asked.listener->onTouchBegan) return false;
    bool swallows = asked.listener->isSwallowTouches();
    auto handler = asked.listener->onTouchBegan;
    if (!handler(finger.touch, eventFor(asked.node))) return false;
    finger.claimers.push_back(asked);
    finger.swallowed = swallows;
    return true;
}

void begin(Finger& finger) {
    for (const auto& asked : Askers<TouchListener>::find()) {
        if (claims(finger, asked) && (finger.swallowed || finger.lost)) return;
    }
}

void tellTogether(const std::vector<std::shared_ptr<Finger>>& fingers, TouchPhase phase) {
    std::vector<Touch*> touches;
    for (const auto& finger : fingers) {
        if (!finger->swallowed) touches.push_back(finger->touch);
    }
    if (touches.empty()) return;
    for (const auto& asked : Askers<AllTouchesListener>::find()) {
        if (!asked.awake()) continue;
        const AllTouchesListener& listener = *asked.listener;
        auto handler = phase == TouchPhase::Began   ? listener.onTouchesBegan
                       : phase == TouchPhase::Moved ? listener.onTouchesMoved
                       : phase == TouchPhase::Ended ? listener.onTouchesEnded
                                                    : listener.onTouchesCancelled;
        if (handler) handler(touches, eventFor(asked.node));
    }
}

// Ends the touches that were marked as lost.
void endLost() {
    std::vector<std::shared_ptr<Finger>> lost;
    std::erase_if(input().fingers, [&](const auto& finger) {
        if (finger->lost) lost.push_back(finger);
        return finger->lost;
    });
    for (const auto& finger : lost) tellClaimers(*finger, TouchPhase::Cancelled);
    tellTogether(lost, TouchPhase::Cancelled);
}

// Tells the claimers of one finger's change. Null when nobody is to hear of it.
std::shared_ptr<Finger> change(const TouchEvent& event) {
    auto finger = fingerOf(event.id);
    if (event.phase == TouchPhase::Began) {
        if (finger) {
            finger->lost = true;  // its end got lost on the way
            endLost();
        }
        finger = std::make_shared<Finger>();
        finger->touch = new Touch(event.id, event.place);
        finger->touch->release();
        input().fingers.push_back(finger);
        begin(*finger);
        return finger;
    }
    if (!finger) return nullptr;
    finger->touch->moveTo(event.place);
    if (event.phase != TouchPhase::Moved) std::erase(input().fingers, finger);
    tellClaimers(*finger, event.phase);
    return finger;
}

// Touches of one phase that arrived together; returns how many events they were.
size_t deliverTouches(const std::vector<InputEvent>& events, size_t start) {
    TouchPhase phase = std::get<TouchEvent>(events[start]).phase;
    std::vector<std::shared_ptr<Finger>> changed;
    std::vector<int> seen;
    size_t i = start;
    for (; i < events.size(); ++i) {
        const auto* event = std::get_if<TouchEvent>(&events[i]);
        if (!event || event->phase != phase || std::ranges::count(seen, event->id)) break;
        seen.push_back(event->id);
        auto finger = change(*event);
        if (finger && !finger->lost) changed.push_back(finger);
        endLost();
    }
    tellTogether(changed, phase);
    return i - start;
}

// Whoever lies over the list is asked as by a finger, which is taken away again.
void turn(const WheelEvent& wheel) {
    const auto askers = Askers<TouchListener>::find();
    auto turns = [&](const Asked<TouchListener>& asked, float points) {
        return asked.awake() && asked.node->isShown() && asked.listener->onWheel &&
               asked.listener->onWheel(wheel.place, points);
    };
    if (std::ranges::none_of(askers, [&](const auto& asked) { return turns(asked, 0); })) return;
    Finger finger;
    finger.touch = new Touch(wheelFinger, wheel.place);
    finger.touch->release();
    for (const auto& asked : askers) {
        if (turns(asked, wheel.points)) break;
        if (claims(finger, asked) && finger.swallowed) break;
    }
    tellClaimers(finger, TouchPhase::Cancelled);
}

}  // namespace

TouchListener* TouchListener::create() {
    return handOut(new TouchListener);
}

TouchListener* TouchListener::clone() const {
    return handOut(new TouchListener(*this));
}

AllTouchesListener* AllTouchesListener::create() {
    return handOut(new AllTouchesListener);
}

KeyListener* KeyListener::create() {
    return handOut(new KeyListener);
}

void Input::touch(int id, TouchPhase phase, Vec2 place) {
    input().waiting.emplace_back(TouchEvent{id, phase, place});
}

void Input::wheel(Vec2 place, float points) {
    input().waiting.emplace_back(WheelEvent{place, points});
}

void Input::key(int keyCode) {
    input().waiting.emplace_back(KeyEvent{keyCode});
}

void Input::text(const std::string& typed) {
    input().waiting.emplace_back(TextEvent{typed});
}

void Input::textUnderWay(const std::string& letters) {
    input().waiting.emplace_back(TextEvent{letters, true});
}

void Input::cancelTouches() {
    for (auto& finger : input().fingers) finger->lost = true;
}

void Input::takeOver(Touch* touch, Node* owner) {
    auto finger = fingerOf(touch->getID());
    if (!finger || finger->touch != touch) return;
    std::vector<Asked<TouchListener>> losers;
    std::erase_if(finger->claimers, [&](const auto& claimer) {
        if (claimer.node == owner) return false;
        losers.push_back(claimer);
        return true;
    });
    for (const auto& loser : losers) tell(loser, touch, TouchPhase::Cancelled);
}

void Input::setTextReader(Node* owner, TextReader typed, TextReader underWay) {
    input().reader = owner;
    input().read = std::move(typed);
    input().readUnderWay = std::move(underWay);
}

bool Input::hasTextReader() {
    return input().reader.get() && input().read;
}

Rect Input::getTextBox() {
    Node* reader = input().reader.get();
    if (!reader) return {};
    const Size size = reader->getContentSize();
    const Vec2 low = reader->convertToWorldSpace({}),
               high = reader->convertToWorldSpace({size.width, size.height});
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void Input::forget() {
    InputState& state = input();
    state.waiting.clear();
    state.fingers.clear();
    setTextReader(nullptr, nullptr);
}

void Input::deliver() {
    endLost();
    if (input().waiting.empty()) return;
    std::vector<InputEvent> events;
    events.swap(input().waiting);
    for (size_t i = 0; i < events.size();) {
        if (std::holds_alternative<TouchEvent>(events[i])) {
            i += deliverTouches(events, i);
            continue;
        }
        if (const auto* wheel = std::get_if<WheelEvent>(&events[i])) {
            turn(*wheel);
        } else if (const auto* key = std::get_if<KeyEvent>(&events[i])) {
            for (const auto& asked : Askers<KeyListener>::find()) {
                auto handler = asked.listener->onKeyReleased;
                if (asked.awake() && handler) handler(key->code, eventFor(asked.node));
            }
        } else if (hasTextReader()) {
            RefPtr<Node> reader(input().reader.get());
            const auto& text = std::get<TextEvent>(events[i]);
            const TextReader read =
                text.isUnderWay ? input().readUnderWay : input().read;  // may close itself
            if (read) read(text.typed);
        }
        ++i;
    }
}

}  // namespace engine
