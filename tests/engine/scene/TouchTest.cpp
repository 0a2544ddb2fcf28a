#include "SceneFixture.h"

namespace engine {
namespace {

class TouchTest : public SceneTest {
protected:
    enum TouchesBelow { Swallowed, LetThrough };
    // Adds a listener that claims all touches and records its events under this name.
    TouchListener* listen(Node* node, const std::string& name, TouchesBelow below = Swallowed) {
        auto* listener = TouchListener::create();
        auto recorder = [this, name](const char* what) {
            return [this, name, what](Touch*, Event*) { events.push_back(name + what); };
        };
        listener->onTouchBegan = [this, name](Touch*, Event*) {
            events.push_back(name + " began");
            return true;
        };
        listener->onTouchMoved = recorder(" moved");
        listener->onTouchEnded = recorder(" ended");
        listener->onTouchCancelled = recorder(" cancelled");
        listener->setSwallowTouches(below == Swallowed);
        node->setName(name);
        node->addListener(listener);
        return listener;
    }
    void press(int finger = 0, Vec2 position = {}) {
        Input::touch(finger, TouchPhase::Began, position);
        frames(1);
    }
    void release(int finger = 0, Vec2 position = {}) {
        Input::touch(finger, TouchPhase::Ended, position);
        frames(1);
    }
    void waitForNextTap() { frames(40); }  // so that the next touch is not a second tap
    EventNames takeEvents() { return std::exchange(events, {}); }
};

TEST_F(TouchTest, TheTopmostListenerIsCalledFirst) {
    Node* back = add();
    Node* front = add();
    listen(back, "back", LetThrough);
    listen(front, "front", LetThrough);
    listen(add(front), "child", LetThrough);
    listen(add(front, -1), "behind", LetThrough);
    TouchListener* early = listen(add(front), "first", LetThrough);
    early->setBeforeChildren(true);
    press();
    EXPECT_EQ(takeEvents(),
              EventNames({"first began", "child began", "front began", "behind began", "back began"}));
    release();
    takeEvents();

    back->setLocalZOrder(1);
    press();
    EXPECT_EQ(takeEvents()[0], "back began");
}

TEST_F(TouchTest, SwallowedTouchesDoNotReachListenersBelow) {
    struct Case {
        const char* what;
        std::function<void(Node*, TouchListener*)> change;
        EventNames heard;
    };
    EventNames both{"top began", "low began", "top ended", "low ended"};
    EventNames low{"low began", "low ended"};
    Case cases[] = {
        {"swallows", [](Node*, TouchListener*) {}, {"top began", "top ended"}},
        {"lets through", [](Node*, TouchListener* l) { l->setSwallowTouches(false); }, both},
        {"hidden", [](Node* n, TouchListener*) { n->getParent()->setVisible(false); }, low},
        {"paused", [](Node* n, TouchListener*) { n->pause(); }, low},
        {"removed twice",
         [](Node* n, TouchListener* l) {
             RefPtr<TouchListener> keep(l);
             n->removeListener(l);
             n->removeListener(l);
         },
         low},
        {"cleaned up", [](Node* n, TouchListener*) { n->cleanup(); }, low},
        {"survives a cleanup",
         [](Node* n, TouchListener* l) {
             l->setSurvivesCleanup(true);
             n->cleanup();
         },
         {"top began", "top ended"}},
    };
    for (const Case& c : cases) {
        scene->removeAllChildren();
        waitForNextTap();
        listen(add(), "low");
        Node* top = add(add());
        c.change(top, listen(top, "top"));
        press();
        release();
        EXPECT_EQ(takeEvents(), c.heard) << c.what;
    }
}

TEST_F(TouchTest, AHandlerThatStopsSwallowingStillSwallowsThisTouch) {
    listen(add(), "low");
    Node* mask = add();
    TouchListener* listener = listen(mask, "mask");
    listener->onTouchBegan = [=](Touch*, Event* event) {
        listener->setSwallowTouches(false);
        event->getCurrentTarget()->removeFromParent();
        return true;
    };
    press();
    release();
    EXPECT_EQ(takeEvents(), EventNames());
    waitForNextTap();
    press();
    EXPECT_EQ(takeEvents(), EventNames({"low began"}));
}

TEST_F(TouchTest, NothingFollowsACancelledTouch) {
    struct Case {
        const char* what;
        std::function<void(Node*)> cause;
        EventNames heard;
    };
    Case cases[] = {
        {"the app goes to the background",
         [](Node*) { Input::cancelTouches(); },
         {"a cancelled", "b cancelled"}},
        {"cancelled by the system",
         [](Node*) { Input::touch(0, TouchPhase::Cancelled, {}); },
         {"a cancelled", "b cancelled"}},
        {"node removed", [](Node* node) { node->removeFromParent(); }, {"b ended"}},
        {"node paused", [](Node* node) { node->pause(); }, {"a cancelled", "b ended"}},
        {"the finger lands again without being lifted",
         [](Node*) { Input::touch(0, TouchPhase::Began, {}); },
         {"a cancelled", "b cancelled", "a began", "b began", "a ended", "b ended"}},
    };
    for (const Case& c : cases) {
        scene->removeAllChildren();
        waitForNextTap();
        listen(add(), "b");
        Node* top = add();
        listen(top, "a", LetThrough);
        press();
        takeEvents();
        c.cause(top);
        frames(1);
        release();
        EXPECT_EQ(takeEvents(), c.heard) << c.what;
    }
}

TEST_F(TouchTest, AScrollViewCanTakeOverATouch) {
    Node* view = add();
    TouchListener* watcher = listen(view, "view", LetThrough);
    watcher->setBeforeChildren(true);
    watcher->onTouchMoved = [=](Touch* touch, Event*) { Input::takeOver(touch, view); };
    listen(add(view), "button");
    press();
    Input::touch(0, TouchPhase::Moved, {20, 0});
    release();
    EXPECT_EQ(takeEvents(), EventNames({"view began", "button began", "button cancelled", "view ended"}));
}

// The first tap opens a box, removes or hides the button, or changes nothing.
TEST_F(TouchTest, AQuickSecondTapCannotReachAnythingNew) {
    struct Case {
        const char* what;
        std::function<void(Node* tapped)> change;
        Vec2 second;
        float secondsLater;
        EventNames heard;  // after the second tap
    };
    const auto opens = [this](Node*) { listen(add(), "box"); };
    const auto uncovers = [](Node* tapped) { tapped->removeFromParent(); };
    const auto stays = [](Node*) {};
    const EventNames box{"box began", "box ended"}, below{"below began", "below ended"};
    const Case cases[] = {
        {"a box that the first tap opened", opens, {}, 0.3f, {}},
        {"a button that the first tap uncovered", uncovers, {}, 0.3f, {}},
        {"the same button", stays, {}, 0.05f, {"top began", "top ended"}},
        {"a button that was behind a hidden one", [](Node* n) { n->setVisible(false); }, {}, 0.3f, {}},
        {"in a different position", opens, {100, 0}, 0.05f, box},
        {"after a longer time", uncovers, {}, 0.7f, below}};
    for (const Case& c : cases) {
        scene->removeAllChildren();
        waitForNextTap();
        listen(add(), "below");
        Node* top = add();
        TouchListener* listener = listen(top, "top");
        listener->onTouchEnded = [&, tell = listener->onTouchEnded](Touch* touch, Event* event) {
            tell(touch, event);
            c.change(top);
        };
        press();
        release();
        takeEvents();
        frames(static_cast<int>(c.secondsLater * 60));
        press(0, c.second);
        release(0, c.second);
        EXPECT_EQ(takeEvents(), c.heard) << c.what;
    }
}

// A tap opens a box, which cancels the touches of all fingers that are still on the screen.
TEST_F(TouchTest, ASecondTapIsRecognisedWhateverOtherFingersDo) {
    constexpr int thumb = 1;
    const Vec2 aside{500, 0};
    enum Moment { BeforeTheTap, WhileItLasts, BeforeTheBox, Never };
    struct Case {
        const char* what;
        Moment lands, lifts;
    };
    for (const Case& c :
         {Case{"it rests on the screen", BeforeTheTap, Never}, Case{"it lands later", WhileItLasts, Never},
          Case{"it lands last", BeforeTheBox, Never},
          Case{"it lifts after the tap", BeforeTheTap, BeforeTheBox}}) {
        scene->removeAllChildren();
        waitForNextTap();
        listen(add(), "button");
        const auto passes = [&](Moment moment) {
            if (c.lands == moment) press(thumb, aside);
            if (c.lifts == moment) release(thumb, aside);
        };
        passes(BeforeTheTap);
        press();
        passes(WhileItLasts);
        release();
        passes(BeforeTheBox);
        listen(add(), "box");
        Input::cancelTouches();
        frames(1);
        takeEvents();
        press();
        release();
        EXPECT_EQ(takeEvents(), EventNames()) << c.what;
        release(thumb, aside);
    }
}

// A message disappears by itself, so players mean what is below it. This is not true for a box, which may
// have hidden the button.
TEST_F(TouchTest, ASecondTapReachesTheScreenBelowAMessage) {
    for (const bool isMessage : {true, false}) {
        for (const bool isOverABox : {false, true}) {
            scene->removeAllChildren();
            waitForNextTap();
            listen(add(), "button");
            Node* box = isOverABox ? add() : nullptr;
            if (box) listen(box, "box");
            Node* top = add();
            listen(top, "top")->setTemporary(isMessage);
            press();
            release();
            EXPECT_EQ(takeEvents(), EventNames({"top began", "top ended"}))
                << "a message covers the button while it is there";
            top->removeFromParent();
            if (box) box->removeFromParent();
            press();
            release();
            const bool isHeard = isMessage && !isOverABox;
            EXPECT_EQ(takeEvents(), isHeard ? EventNames({"button began", "button ended"}) : EventNames());
        }
    }
}

TEST_F(TouchTest, RapidTapsAreOnlyIgnoredForAMoment) {
    Node* top = add();
    listen(add(nullptr, -1), "below");
    listen(top, "top")->onTouchEnded = [=](Touch*, Event*) { top->removeFromParent(); };
    for (int tap = 0; tap < 5; ++tap) {
        press();
        release();
        frames(13);
    }
    EXPECT_EQ(takeEvents(),
              EventNames({"top began", "below began", "below ended", "below began", "below ended"}));
}

TEST_F(TouchTest, MultiTouchListenersReceiveAllTouchesInOneCall) {
    auto* all = AllTouchesListener::create();
    auto tell = [this](const std::string& what) {
        return [this, what](const std::vector<Touch*>& touches, Event*) {
            std::string ids;
            for (Touch* touch : touches) ids += " " + std::to_string(touch->getID());
            events.push_back(what + ids);
        };
    };
    all->onTouchesBegan = tell("began");
    all->onTouchesMoved = tell("moved");
    all->onTouchesEnded = tell("ended");
    add()->addListener(all);
    TouchListener* picky = listen(add(), "picky");
    picky->onTouchBegan = [](Touch* touch, Event*) { return touch->getLocation().x > 500; };

    Input::touch(1, TouchPhase::Began, {100, 0});
    Input::touch(2, TouchPhase::Began, {200, 0});
    Input::touch(3, TouchPhase::Began, {600, 0});
    frames(1);
    Input::touch(2, TouchPhase::Moved, {210, 0});
    Input::touch(3, TouchPhase::Moved, {610, 0});
    Input::touch(2, TouchPhase::Moved, {220, 0});
    frames(1);
    release(1);
    EXPECT_EQ(takeEvents(), EventNames({"began 1 2", "picky moved", "moved 2", "moved 2", "ended 1"}));
}

TEST_F(TouchTest, KeysReachAllListenersButTextReachesOnlyTheActiveField) {
    Node *low = add(), *top = add();
    for (auto [node, name] : {std::pair(low, "low"), {top, "top"}}) {
        auto* keys = KeyListener::create();
        keys->onKeyReleased = [this, name](int code, Event*) {
            events.push_back(name + std::to_string(code));
        };
        node->addListener(keys);
    }
    Input::text("nobody reads this");
    Input::key(KeyListener::backKey);
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"top6", "low6"}));
    Input::setTextReader(top, [this](const std::string& typed) { events.push_back(typed); });
    Input::text("name");
    frames(1);
    EXPECT_EQ(takeEvents(), EventNames({"name"}));
    top->removeFromParent();
    frames(1);
    EXPECT_FALSE(Input::hasTextReader());
}

TEST_F(TouchTest, AClonedListenerHasItsOwnNode) {
    TouchListener* prototype = TouchListener::create();
    prototype->onTouchBegan = [this](Touch*, Event* event) {
        events.push_back(event->getCurrentTarget()->getName());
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

}  // namespace
}  // namespace engine
