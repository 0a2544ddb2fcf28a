// Which listeners receive a touch: the topmost one first, and usually only this one, because listeners
// swallow their touches. `LetThrough` adds a listener that also passes its touches on.
#include "TouchFixture.h"

namespace engine {
namespace {

// The order of the listeners

TEST_F(TouchTest, TheTopmostListenerIsCalledFirst) {
    // Later siblings lie above earlier ones and children above their parent, except those with a
    // negative z-order: `behind` has -1, so it comes after `front` but still before `back`.
    Node* back = add();
    Node* front = add();
    listen(back, "back", LetThrough);
    listen(front, "front", LetThrough);
    listen(add(front), "child", LetThrough);
    listen(add(front, -1), "behind", LetThrough);
    press();
    EXPECT_EQ(takeEvents(), EventNames({"child began", "front began", "behind began", "back began"}));
    release();
    // Drops the "ended" events, which would otherwise be in the next comparison.
    takeEvents();

    // Lifts `back` above `front`, whose z-order is still 0, and thereby above all of its children.
    // The order within `front` stays as it was.
    back->setLocalZOrder(1);
    press();
    EXPECT_EQ(takeEvents(), EventNames({"back began", "child began", "front began", "behind began"}));
}

TEST_F(TouchTest, AParentsListenerCanBeCalledBeforeThoseOfTheChildren) {
    Node* parent = add();
    // Without this, the child would come first, as in the test above.
    listen(parent, "parent", LetThrough)->setBeforeChildren(true);
    listen(add(parent), "child", LetThrough);
    press();
    EXPECT_EQ(takeEvents(), EventNames({"parent began", "child began"}));
}

// Swallowing

TEST_F(TouchTest, SwallowedTouchesDoNotReachListenersBelow) {
    listen(add(), "low");
    TouchListener* top = listen(add(), "top");
    tap();
    EXPECT_EQ(takeEvents(), EventNames({"top began", "top ended"}));
    // The same listener now lets the next touch through. Each phase then goes to both listeners,
    // the upper one first, before the next phase begins.
    top->setSwallowTouches(false);
    tap();
    EXPECT_EQ(takeEvents(), EventNames({"top began", "low began", "top ended", "low ended"}));
}

TEST_F(TouchTest, TurningOffSwallowingInAHandlerOnlyAffectsLaterTouches) {
    listen(add(), "low");
    TouchListener* top = listen(add(), "top");
    top->onTouchBegan = [=](Touch*, Event*) {  // replaces the handler that records "top began"
        // The first touch is still swallowed, although this runs while it begins. `low` takes part
        // only from the second tap on.
        top->setSwallowTouches(false);
        return true;
    };
    tap();
    EXPECT_EQ(takeEvents(), EventNames({"top ended"}));
    tap();
    EXPECT_EQ(takeEvents(), EventNames({"low began", "top ended", "low ended"}));
}

TEST_F(TouchTest, AHandlerThatRemovesItsNodeStillSwallowsTheTouch) {
    listen(add(), "low");
    // The handler claims the touch, but its node is gone before the touch ends, so there is no
    // "top ended". `low` receives nothing either, which leaves the list empty.
    listen(add(), "top")->onTouchBegan = [](Touch*, Event* event) {
        event->getCurrentTarget()->removeFromParent();
        return true;
    };
    tap();
    EXPECT_EQ(takeEvents(), EventNames());
}

// Listeners and their nodes

TEST_F(TouchTest, InactiveListenersReceiveNothing) {
    struct Case {
        const char* what;
        std::function<void(Node*, TouchListener*)> deactivate;
    };
    const Case cases[] = {
        {"the parent is hidden", [](Node* node, TouchListener*) { node->getParent()->setVisible(false); }},
        {"the node is paused", [](Node* node, TouchListener*) { node->pause(); }},
        {"the node was cleaned up", [](Node* node, TouchListener*) { node->cleanup(); }},
        {"the listener was removed, even twice",
         [](Node* node, TouchListener* listener) {
             // Removing the listener may release the last other reference to it. This one keeps
             // the pointer valid for the second call.
             const RefPtr<TouchListener> keep(listener);
             node->removeListener(listener);
             node->removeListener(listener);
         }},
    };
    for (const Case& c : cases) {
        startAgain();
        listen(add(), "low");
        // The additional parent lets the first case hide `top` without hiding `low`, which is a
        // child of the scene.
        Node* top = add(add());
        // The listener is attached before the node is deactivated, because `listen` is evaluated
        // as an argument.
        c.deactivate(top, listen(top, "top"));
        tap();
        // An inactive listener must not swallow the touch either, so `low` gets both events.
        EXPECT_EQ(takeEvents(), EventNames({"low began", "low ended"})) << c.what;
    }
}

TEST_F(TouchTest, AListenerThatSurvivesCleanupStillReceivesTouches) {
    Node* node = add();
    // Without this setting, cleaning up the node would silence its listener, as one of the cases
    // above shows.
    listen(node, "node")->setSurvivesCleanup(true);
    node->cleanup();
    tap();
    EXPECT_EQ(takeEvents(), EventNames({"node began", "node ended"}));
}

TEST_F(TouchTest, AClonedListenerHasItsOwnNode) {
    TouchListener* prototype = TouchListener::create();
    prototype->onTouchBegan = [this](Touch*, Event* event) {
        events.push_back(event->getCurrentTarget()->getName());
        // Declining the touch passes it on to the clone on the other node, so one press calls
        // both. "b" was added last, lies on top and comes first.
        return false;
    };
    for (const char* name : {"a", "b"}) {
        Node* node = add();
        node->setName(name);
        node->addListener(prototype->clone());
    }
    press();
    EXPECT_EQ(takeEvents(), EventNames({"b", "a"}));
}

// Cancelled touches

TEST_F(TouchTest, ACancelledTouchDoesNotEnd) {
    struct Case {
        const char* what;
        std::function<void(Node* top)> cancel;
        // What is recorded from the cancellation up to and including the final release.
        EventNames events;
    };
    const Case cases[] = {
        {"the app goes to the background",
         [](Node*) { Input::cancelTouches(); },
         {"top cancelled", "low cancelled"}},
        {"the system cancels the touch",
         [](Node*) { Input::touch(0, TouchPhase::Cancelled, {}); },
         {"top cancelled", "low cancelled"}},
        {"the finger lands again without being lifted",
         [](Node*) { Input::touch(0, TouchPhase::Began, {}); },
         {"top cancelled", "low cancelled", "top began", "low began", "top ended", "low ended"}},
        // Pausing or removing a node cancels the touch only for this node.
        {"the node is paused", [](Node* top) { top->pause(); }, {"top cancelled", "low ended"}},
        {"the node is removed, so it receives no event at all",
         [](Node* top) { top->removeFromParent(); },
         {"low ended"}},
    };
    for (const Case& c : cases) {
        startAgain();
        listen(add(), "low");
        Node* top = add();
        // The upper listener lets the touch through so that both hold it. Otherwise `low` would
        // have nothing to cancel or to end.
        listen(top, "top", LetThrough);
        press();
        // Drops the "began" events of the first press.
        takeEvents();
        c.cancel(top);
        frames(1);
        // The finger is lifted in every case. After a full cancellation this must add nothing,
        // after a second landing it ends the new touch, and if only `top` has lost the touch it
        // still ends for `low`.
        release();
        EXPECT_EQ(takeEvents(), c.events) << c.what;
    }
}

TEST_F(TouchTest, AScrollViewCanTakeOverATouch) {
    Node* view = add();
    TouchListener* watcher = listen(view, "view", LetThrough);
    // The view has to see each movement before the button does, so that it can take the touch away
    // in time.
    watcher->setBeforeChildren(true);
    // Replaces the handler that records "view moved". After the takeover the button is cancelled
    // without having seen the movement, and the release reaches only the view.
    watcher->onTouchMoved = [=](Touch* touch, Event*) { Input::takeOver(touch, view); };
    listen(add(view), "button");
    press();
    Input::touch(0, TouchPhase::Moved, {20, 0});
    release();
    EXPECT_EQ(takeEvents(), EventNames({"view began", "button began", "button cancelled", "view ended"}));
}

// Several fingers

TEST_F(TouchTest, FingersThatLandTogetherAreReportedInOneCall) {
    // Builds one entry per call, not per finger: two fingers in one call give "began 1 2", while
    // two calls give two entries.
    const auto recordIds = [this](const std::string& what) {
        return [this, what](const std::vector<Touch*>& touches, Event*) {
            std::string ids;
            for (Touch* touch : touches) ids += " " + std::to_string(touch->getID());
            events.push_back(what + ids);
        };
    };
    auto* all = AllTouchesListener::create();
    all->onTouchesBegan = recordIds("began");
    all->onTouchesMoved = recordIds("moved");
    all->onTouchesEnded = recordIds("ended");
    add()->addListener(all);
    // Claims and swallows the touch of the third finger.
    listen(add(), "right")->onTouchBegan = [](Touch* touch, Event*) { return touch->getLocation().x > 500; };

    // All three land before the next frame. Finger 3 is at 600, beyond the limit of 500, so
    // `right` claims it and it is missing from the common call.
    Input::touch(1, TouchPhase::Began, {100, 0});
    Input::touch(2, TouchPhase::Began, {200, 0});
    Input::touch(3, TouchPhase::Began, {600, 0});
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"began 1 2"}));
    // Movements of a finger within one frame are not merged: finger 2 moves twice and causes two
    // calls. The movement of finger 3 goes to `right` alone.
    Input::touch(2, TouchPhase::Moved, {210, 0});
    Input::touch(3, TouchPhase::Moved, {610, 0});
    Input::touch(2, TouchPhase::Moved, {220, 0});
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"right moved", "moved 2", "moved 2"}));
    // Fingers 2 and 3 stay down, so only the first is reported.
    release(1);
    EXPECT_EQ(takeEvents(), EventNames({"ended 1"}));
}

}  // namespace
}  // namespace engine
