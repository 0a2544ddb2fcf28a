// Many people tap twice. If the first tap changes the screen, the engine ignores a second tap within 0.6
// seconds in almost the same place, because it could press a button that was not there before.
#include "TouchFixture.h"

namespace engine {
namespace {

class SecondTapTest : public TouchTest {
protected:
    static constexpr float soon = 0.3f, later = 0.7f;  // seconds

    // Adds a button on top of another one. A tap on the upper one calls `change`.
    Node* addButtons(const std::function<void(Node* button)>& change) {
        listen(add(), "below");
        Node* button = add();
        TouchListener* listener = listen(button, "button");
        const auto record = listener->onTouchEnded;
        listener->onTouchEnded = [=](Touch* touch, Event* event) {
            record(touch, event);
            change(button);
        };
        return button;
    }
};

TEST_F(SecondTapTest, AQuickSecondTapCannotReachAnythingNew) {
    struct Case {
        const char* what;
        std::function<void(Node* button)> change;
    };
    const Case cases[] = {
        {"the first tap opens a box", [this](Node*) { listen(add(), "box"); }},
        {"the first tap removes the button", [](Node* button) { button->removeFromParent(); }},
        {"the first tap hides the button", [](Node* button) { button->setVisible(false); }},
    };
    for (const Case& c : cases) {
        startAgain();
        addButtons(c.change);
        tap();
        EXPECT_EQ(takeEvents(), EventNames({"button began", "button ended"})) << c.what;
        letPass(soon);
        tap();
        EXPECT_EQ(takeEvents(), EventNames()) << c.what;
    }
}

TEST_F(SecondTapTest, TheSameButtonCanBeTappedTwice) {
    const auto changeNothing = [](Node*) {};
    addButtons(changeNothing);
    tap();
    takeEvents();
    tap();
    EXPECT_EQ(takeEvents(), EventNames({"button began", "button ended"}));
}

TEST_F(SecondTapTest, ATapInADifferentPositionIsNotIgnored) {
    addButtons([this](Node*) { listen(add(), "box"); });
    tap();
    takeEvents();
    tap({100, 0});
    EXPECT_EQ(takeEvents(), EventNames({"box began", "box ended"}));
}

TEST_F(SecondTapTest, ATapAfterAPauseIsNotIgnored) {
    addButtons([](Node* button) { button->removeFromParent(); });
    tap();
    takeEvents();
    letPass(later);
    tap();
    EXPECT_EQ(takeEvents(), EventNames({"below began", "below ended"}));
}

// A player taps four times per second. The first tap removes the button, and the next two are ignored.
TEST_F(SecondTapTest, RapidTapsAreOnlyIgnoredForAMoment) {
    constexpr float tapDuration = 2.0f / 60, betweenTaps = 0.25f - tapDuration;  // seconds
    addButtons([](Node* button) { button->removeFromParent(); });
    for (int i = 0; i < 5; ++i) {
        tap();
        letPass(betweenTaps);
    }
    EXPECT_EQ(takeEvents(), EventNames({"button began", "button ended", "below began", "below ended",
                                        "below began", "below ended"}));
}

// The thumb touches the screen somewhere else while another finger taps a button. The tap opens a box, which
// cancels the touches of all fingers. This must not make the engine forget the tap.
TEST_F(SecondTapTest, ASecondTapIsIgnoredEvenIfAnotherFingerTouchesTheScreen) {
    constexpr int thumb = 1;
    const Vec2 aside{500, 0};
    const auto pressThumb = [&] { press(thumb, aside); };
    const auto releaseThumb = [&] { release(thumb, aside); };
    const auto nothing = [] {};
    struct Case {
        const char* what;
        std::function<void()> beforeTheTap, duringTheTap, afterTheTap;
    };
    const Case cases[] = {
        {"the thumb rests on the screen", pressThumb, nothing, nothing},
        {"the thumb lands during the tap", nothing, pressThumb, nothing},
        {"the thumb lands after the tap", nothing, nothing, pressThumb},
        {"the thumb is lifted after the tap", pressThumb, nothing, releaseThumb},
    };
    for (const Case& c : cases) {
        startAgain();
        listen(add(), "button");
        c.beforeTheTap();
        press();
        c.duringTheTap();
        release();
        c.afterTheTap();
        listen(add(), "box");
        Input::cancelTouches();
        frames(1);
        takeEvents();
        tap();
        EXPECT_EQ(takeEvents(), EventNames()) << c.what;
        releaseThumb();
    }
}

// A second tap reaches a button that was behind a message, because messages disappear by themselves, but not
// a button that a box has hidden.

class CoveredButtonTest : public SecondTapTest {
protected:
    enum class Cover { Box, Message };

    // Adds a button under these covers and taps the uppermost cover. Then removes all covers and taps again.
    void tapTwice(const std::vector<Cover>& fromBelow) {
        listen(add(), "button");
        std::vector<Node*> covers;
        for (const Cover kind : fromBelow) {
            covers.push_back(add());
            listen(covers.back(), "cover")->setTemporary(kind == Cover::Message);
        }
        tap();
        EXPECT_EQ(takeEvents(), EventNames({"cover began", "cover ended"}));
        for (Node* cover : covers) cover->removeFromParent();
        tap();
    }
};

TEST_F(CoveredButtonTest, ASecondTapReachesAButtonBehindATemporaryMessage) {
    tapTwice({Cover::Message});
    EXPECT_EQ(takeEvents(), EventNames({"button began", "button ended"}));
}

TEST_F(CoveredButtonTest, ASecondTapDoesNotReachAButtonBehindAMessageBox) {
    tapTwice({Cover::Box});
    EXPECT_EQ(takeEvents(), EventNames());
}

TEST_F(CoveredButtonTest, ASecondTapDoesNotReachAButtonBehindSeveralPopUps) {
    for (const Cover upper : {Cover::Message, Cover::Box}) {
        startAgain();
        tapTwice({Cover::Box, upper});
        EXPECT_EQ(takeEvents(), EventNames());
    }
}

}  // namespace
}  // namespace engine
