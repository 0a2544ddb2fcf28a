#include "engine/scene/Touch.h"

#include <algorithm>
#include <memory>
#include <utility>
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

using Listeners = std::vector<Asked<TouchListener>>;

bool isListening(const Asked<TouchListener>& one) {
    return one.awake() && one.node->isShown() && one.listener->onTouchBegan;
}

bool isTappedAt(const Asked<TouchListener>& one, Vec2 place) {
    return !one.listener->isTappedAt || one.listener->isTappedAt(place);
}

bool covers(const Asked<TouchListener>& one, Vec2 place) {
    return one.listener->isSwallowTouches() && isTappedAt(one, place);
}

// What a finger saw as it landed: all who listened, from the top. The last one asked kept the touch from
// those below.
class View {
public:
    void open(Vec2 place, const Listeners& all) {
        at = place;
        for (const auto& one : all) {
            seen.push_back({one.listener.get(), covers(one, place) && !one.listener->isPassing()});
        }
    }
    void setAsked(size_t count) { asked = count; }
    Vec2 place() const { return at; }

    // Whether the listener was within reach then, too: it was asked, or all that covered it is still there.
    bool reached(const TouchListener* listener, const Listeners& now) const {
        for (size_t i = 0; i < seen.size(); ++i) {
            if (seen[i].listener.get() != listener) continue;
            return i < asked || std::all_of(
                                    seen.begin(), seen.begin() + static_cast<std::ptrdiff_t>(i),
                                    [&](const Seen& one) { return !one.covered || stillCovers(one, now); });
        }
        return false;
    }

private:
    struct Seen {
        WeakPtr<TouchListener> listener;
        bool covered;
    };
    bool stillCovers(const Seen& cover, const Listeners& now) const {
        return std::ranges::any_of(now, [&](const auto& one) {
            return one.listener == cover.listener.get() && isTappedAt(one, at);
        });
    }

    Vec2 at;
    std::vector<Seen> seen;
    size_t asked = 0;
};

// A finger on the screen, and who gets the rest of its touch.
struct Finger {
    RefPtr<Touch> touch;
    View view;
    double landed = 0;
    std::vector<Asked<TouchListener>> claimers;
    bool swallowed = false;
    bool lost = false;     // the system took it: its claimers have to hear of it
    bool ignored = false;  // a second tap on what its player has not seen
    Listeners scrolling;   // of an ignored one: they hear of it once it drags
};

struct Tap {
    View view;
    double ended;
};

constexpr float secondTapSeconds = 0.6f, samePlace = 80;
constexpr float tapSlip = 10;  // who moves further drags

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
    double now = 0;         // seconds
    std::vector<Tap> taps;  // that a second one may follow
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
    if (!isListening(asked)) return false;
    bool swallows = asked.listener->isSwallowTouches();
    auto handler = asked.listener->onTouchBegan;
    if (!handler(finger.touch, eventFor(asked.node))) return false;
    finger.claimers.push_back(asked);
    finger.swallowed = swallows;
    return true;
}

// Whether a tap at this place, a moment ago, could not have reached it.
bool isUnseen(const Asked<TouchListener>& asked, Vec2 place, const Listeners& all) {
    return isTappedAt(asked, place) && std::ranges::any_of(input().taps, [&](const Tap& tap) {
               return tap.view.place().distance(place) <= samePlace && !tap.view.reached(asked.listener, all);
           });
}

void ignore(Finger& finger, const Listeners& all) {
    tellClaimers(finger, TouchPhase::Cancelled);
    finger.claimers.clear();
    finger.ignored = finger.swallowed = true;
    for (const auto& one : all) {
        if (one.listener->isAskedFirst()) finger.scrolling.push_back(one);
        if (covers(one, finger.view.place())) return;
    }
}

void begin(Finger& finger) {
    const Vec2 place = finger.touch->getLocation();
    Listeners all = Askers<TouchListener>::find();
    std::erase_if(all, [](const auto& one) { return !isListening(one); });
    finger.view.open(place, all);
    finger.landed = input().now;
    for (size_t i = 0; i < all.size(); ++i) {
        const auto& asked = all[i];
        if (!isListening(asked)) continue;
        if (isUnseen(asked, place, all)) return ignore(finger, all);
        finger.view.setAsked(i + 1);
        if (claims(finger, asked) && (finger.swallowed || finger.lost)) return;
    }
}

bool isDrag(const Finger& finger, Vec2 place) {
    return place.distance(finger.view.place()) > tapSlip;
}

// What scrolls takes hold of the finger where it landed.
void beginToScroll(Finger& finger) {
    for (const auto& one : std::exchange(finger.scrolling, {})) claims(finger, one);
    finger.swallowed = true;
}

// What this tap has seen is what the next one there means. It takes the place of those that had ended when
// its finger landed: not of one made meanwhile, by another finger. A finger that lost its touch, as one that
// rests on the glass does when a box opens, takes nobody's place.
void remember(const Finger& finger, TouchPhase end) {
    if (finger.ignored || isDrag(finger, finger.touch->getLocation())) return;
    InputState& state = input();
    if (end == TouchPhase::Ended)
        std::erase_if(state.taps, [&](const Tap& tap) { return tap.ended < finger.landed; });
    state.taps.push_back({finger.view, state.now});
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
    for (const auto& finger : lost) {
        remember(*finger, TouchPhase::Cancelled);  // a box that opens under the finger takes its touch away
        tellClaimers(*finger, TouchPhase::Cancelled);
    }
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
    if (event.phase == TouchPhase::Moved && !finger->scrolling.empty()) {
        if (!isDrag(*finger, event.place)) return nullptr;
        beginToScroll(*finger);
    }
    finger->touch->moveTo(event.place);
    if (event.phase != TouchPhase::Moved) {
        std::erase(input().fingers, finger);
        remember(*finger, event.phase);
    }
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
    state.taps.clear();
    setTextReader(nullptr, nullptr);
}

void Input::deliver(float seconds) {
    InputState& state = input();
    state.now += seconds;
    std::erase_if(state.taps, [&](const Tap& tap) { return state.now - tap.ended >= secondTapSeconds; });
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
