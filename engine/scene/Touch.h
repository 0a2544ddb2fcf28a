#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

namespace engine {

class Node;

// One finger, from its landing to its leaving.
class Touch : public Ref {
public:
    Touch(int id, Vec2 place) : id(id), start(place), previous(place), place(place) {}

    int getID() const { return id; }
    Vec2 getLocation() const { return place; }
    Vec2 getPreviousLocation() const { return previous; }
    Vec2 getStartLocation() const { return start; }
    Vec2 getDelta() const { return place - previous; }
    float getReach() const { return reach; }  // how far from its start it has been
    void moveTo(Vec2 point) {
        previous = place;
        place = point;
        reach = std::max(reach, (place - start).length());
    }

private:
    int id;
    Vec2 start, previous, place;
    float reach = 0;
};

// Goes with a touch or key: the node whose listener is asked.
class Event : public Ref {
public:
    explicit Event(Node* target) : target(target) {}
    Node* getCurrentTarget() const { return target; }

private:
    Node* target;
};

// Asks for single touches. What is drawn on top is asked first; who claims a touch (returns true when it
// begins) gets the rest of it, and a listener that swallows keeps it from all below.
class TouchListener : public Ref {
public:
    using Handler = std::function<void(Touch*, Event*)>;

    static TouchListener* create();

    std::function<bool(Touch*, Event*)> onTouchBegan;
    Handler onTouchMoved, onTouchEnded;
    Handler onTouchCancelled;  // instead of any further event: the system or a scroll view took the touch
    // Where a tap would do something; without it, anywhere. A hasty second tap asks this first.
    std::function<bool(Vec2)> isTappedAt;
    // The mouse's wheel, up above 0: whether there is something to turn here. 0 only asks.
    std::function<bool(Vec2 place, float points)> onWheel;

    bool isSwallowTouches() const { return swallows; }
    void setSwallowTouches(bool on) { swallows = on; }
    // Asked before all that lies in the node, not after it: a view that scrolls watches the finger on its
    // buttons so, without swallowing it.
    bool isAskedFirst() const { return askedFirst; }
    void setAskedFirst(bool on) { askedFirst = on; }
    // Stays on its node through a clean-up: the click handler of a widget.
    bool isLasting() const { return lasting; }
    void setLasting(bool on) { lasting = on; }
    // Covers what lies below for a moment and goes by itself, as a message does: a finger that meets it means
    // what it covers.
    bool isPassing() const { return passing; }
    void setPassing(bool on) { passing = on; }
    TouchListener* clone() const;  // handlers and flags, not the node

private:
    bool swallows = false, askedFirst = false, lasting = false, passing = false;
};

// Gets all touches of a frame that nobody has swallowed, the changed ones together.
class AllTouchesListener : public Ref {
public:
    using Handler = std::function<void(const std::vector<Touch*>&, Event*)>;

    static AllTouchesListener* create();
    Handler onTouchesBegan, onTouchesMoved, onTouchesEnded, onTouchesCancelled;
};

class KeyListener : public Ref {
public:
    static constexpr int backKey = 6, escapeKey = 7;  // of a phone, and of a keyboard

    static KeyListener* create();
    std::function<void(int keyCode, Event*)> onKeyReleased;
};

enum class TouchPhase { Began, Moved, Ended, Cancelled };

// Where touches, keys and typed text come in: from the host, from a test, from the driver. They are
// delivered in the next frame.
//
// People tap twice, and mean what they saw when they did. So a touch that begins at the place of the last
// tap, within 0.6 s after it, reaches only what a touch would have reached there then. Where something else
// would hear it now, because the first tap has opened or uncovered it, the touch is no tap for anybody. It
// may still become a drag: then the views that scroll there hear of it, and nobody else.
class Input {
public:
    static void touch(int id, TouchPhase phase, Vec2 place);
    static void wheel(Vec2 place, float points);  // turns what a finger there would scroll
    static void key(int keyCode);
    static void text(const std::string& typed);  // "\b" takes the last character away, "\n" is "done"
    static void textUnderWay(const std::string& letters);  // shown already, but the keyboard may change them
    static void cancelTouches();                           // the app goes to the background

    // Takes a touch away from all its claimers but one, who get "cancelled": a view starts to scroll.
    static void takeOver(Touch*, Node* owner);

    // Who reads typed text: the open edit box, or nobody.
    using TextReader = std::function<void(const std::string&)>;
    static void setTextReader(Node* owner, TextReader typed, TextReader underWay = nullptr);
    static bool hasTextReader();
    static Rect getTextBox();  // the reader's box, in points of the screen: a keyboard keeps off it

private:
    friend class Director;
    static void deliver(float seconds);  // once a frame
    static void forget();                // all fingers, and what waits
};

}  // namespace engine
