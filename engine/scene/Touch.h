#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

namespace engine {

class Node;

// One finger on the screen, from the moment it lands until it is lifted.
class Touch : public Ref {
public:
    Touch(int id, Vec2 location) : id(id), start(location), previous(location), location(location) {}

    int getID() const { return id; }
    Vec2 getLocation() const { return location; }
    Vec2 getPreviousLocation() const { return previous; }
    Vec2 getStartLocation() const { return start; }
    Vec2 getDelta() const { return location - previous; }
    float getLongestDistance() const { return longestDistance; }  // largest distance from the start so far
    void moveTo(Vec2 point) {
        previous = location;
        location = point;
        longestDistance = std::max(longestDistance, location.distance(start));
    }

private:
    int id;
    Vec2 start, previous, location;
    float longestDistance = 0;
};

// Passed to every listener together with the touch or key. It tells which node the listener belongs to.
class Event : public Ref {
public:
    explicit Event(Node* target) : target(target) {}
    Node* getCurrentTarget() const { return target; }

private:
    Node* target;
};

// Receives touches one by one.
//
// When a touch begins, `onTouchBegan` of all listeners is called, starting with the node that is drawn on
// top. A listener claims the touch by returning true; only then does it receive the other events of this
// touch. If the listener also swallows touches, the listeners below it do not receive the touch at all.
class TouchListener : public Ref {
public:
    using Handler = std::function<void(Touch*, Event*)>;

    static TouchListener* create();

    std::function<bool(Touch*, Event*)> onTouchBegan;
    Handler onTouchMoved, onTouchEnded;
    // The system or a scroll view has taken over the touch. No other event of this touch follows.
    Handler onTouchCancelled;
    // Whether a tap at this position would do something. If this is not set, every tap does. `Input` uses
    // this to recognise accidental taps.
    std::function<bool(Vec2)> isTappedAt;
    // Called when the mouse wheel is turned; `points` is above 0 if it is turned up. Returns false if there
    // is nothing to scroll at this position. A call with 0 points only checks this.
    std::function<bool(Vec2 position, float points)> onWheel;

    bool isSwallowTouches() const { return swallows; }
    void setSwallowTouches(bool on) { swallows = on; }
    // If true, this listener is called before the listeners of the node's children, not after them. A scroll
    // view uses this to watch fingers that land on its buttons.
    bool comesBeforeChildren() const { return beforeChildren; }
    void setBeforeChildren(bool on) { beforeChildren = on; }
    // If true, `Node::cleanup` does not remove this listener. Widgets use this to keep their click handlers.
    bool survivesCleanup() const { return surviving; }
    void setSurvivesCleanup(bool on) { surviving = on; }
    // True for messages that disappear by themselves. Players who tap on such a message mean the button below
    // it, so their second tap may reach that button (see `Input`).
    bool isTemporary() const { return temporary; }
    void setTemporary(bool on) { temporary = on; }
    TouchListener* clone() const;  // copies the handlers and flags; the clone belongs to no node yet

private:
    bool swallows = false, beforeChildren = false, surviving = false, temporary = false;
};

// Receives all touches that have changed in a frame in a single call, except those that were swallowed.
class AllTouchesListener : public Ref {
public:
    using Handler = std::function<void(const std::vector<Touch*>&, Event*)>;

    static AllTouchesListener* create();
    Handler onTouchesBegan, onTouchesMoved, onTouchesEnded, onTouchesCancelled;
};

class KeyListener : public Ref {
public:
    static constexpr int backKey = 6;    // of a phone
    static constexpr int escapeKey = 7;  // of a keyboard

    static KeyListener* create();
    std::function<void(int keyCode, Event*)> onKeyReleased;
};

enum class TouchPhase { Began, Moved, Ended, Cancelled };

// Passes touches, keys and typed text from the host or a test to the listeners, in the next frame.
//
// It also protects players from accidental taps. Many people tap twice. If the first tap closes a box, the
// second one must not press the button behind it. Therefore, a touch that begins close to the last tap and
// within 0.6 s of it is ignored, unless the listener that would receive it could have received the first tap
// as well. An ignored touch can still be dragged to scroll.
class Input {
public:
    static void touch(int id, TouchPhase phase, Vec2 position);
    // Turns the mouse wheel. This scrolls the view that a finger at this position would scroll.
    static void wheel(Vec2 position, float points);
    static void key(int keyCode);
    static void text(const std::string& typed);  // "\b" deletes the last character, "\n" means "done"
    // Shows letters that the keyboard is still composing and may still change.
    static void composedText(const std::string& letters);
    static void cancelTouches();  // called when the app goes to the background

    // Gives the touch to this node alone, for example when a scroll view starts to scroll. All other
    // listeners that have claimed the touch receive "cancelled".
    static void takeOver(Touch*, Node* owner);

    // Sets the functions that receive typed text and letters that are still being composed. `owner` is the
    // open text field. It replaces the text field that was open before.
    using TextReader = std::function<void(const std::string&)>;
    static void setTextReader(Node* owner, TextReader onText, TextReader onComposedLetters = nullptr);
    static void removeTextReader(Node* owner);  // does nothing if another text field is open
    static bool hasTextReader();
    static Rect getTextBox();  // the box of the open text field, which the keyboard must not cover

private:
    friend class Director;
    static void deliver(float frameSeconds);  // called once per frame
    static void reset();                      // forgets all fingers and undelivered input
};

}  // namespace engine
