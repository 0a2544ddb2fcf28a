// Touching and clicking buttons, panels and check boxes.
#include <functional>

#include "engine/UiFixture.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Layout.h"

using namespace engine;

namespace {

// All buttons have the same position and size, so the last one covers the others.
struct ButtonTest : UiTest {
    // A button of 100 x 40 around the middle covers x from 150 to 250 and y from 80 to 120. The
    // second point is therefore still on it, and the third is far outside.
    static constexpr Vec2 middle{200, 100}, onItsRightSide{240, 110}, elsewhere{400, 100};

    static Button* addButton(Node* parent) {
        Button* button = Button::create();
        button->setContentSize({100, 40});
        button->setPosition(middle);
        parent->addChild(button);
        return button;
    }
    // The handler keeps a reference to the counter, so the counter has to outlive the button.
    static Button* addCounter(Node* parent, int& clicks) {
        Button* button = addButton(parent);
        button->onClick([&clicks](Ref*) { ++clicks; });
        return button;
    }
};

TEST_F(ButtonTest, AClickReachesTheTopmostActiveButton) {
    // Members that a case leaves out keep these defaults: the finger is lifted where it was
    // pressed, the button is not changed, and no click is expected on either button.
    struct Case {
        const char* what;
        std::function<void(Button&)> prepare = [](Button&) {};
        Vec2 releasedAt = middle;
        int clicks = 0, clicksBelow = 0;
    };
    const Case cases[] = {
        {.what = "released inside", .releasedAt = onItsRightSide, .clicks = 1},
        {.what = "released outside", .releasedAt = elsewhere},
        {.what = "transparent", .prepare = [](Button& b) { b.setOpacity(0); }, .clicks = 1},
        {.what = "dimmed", .prepare = [](Button& b) { b.setBright(false); }, .clicks = 1},
        {.what = "hidden", .prepare = [](Button& b) { b.setVisible(false); }, .clicksBelow = 1},
        {.what = "disabled", .prepare = [](Button& b) { b.setEnabled(false); }, .clicksBelow = 1},
        {.what = "touch disabled", .prepare = [](Button& b) { b.setTouchEnabled(false); }, .clicksBelow = 1},
        {.what = "not swallowing touches",
         .prepare = [](Button& b) { b.setSwallowTouches(false); },
         .clicks = 1,
         .clicksBelow = 1},
    };
    for (const Case& c : cases) {
        int clicks = 0, clicksBelow = 0;
        // The order matters: the button that is added first lies below, and only the second one is
        // changed by the case. A click in clicksBelow means that the upper button let the touch
        // through.
        addCounter(scene, clicksBelow);
        c.prepare(*addCounter(scene, clicks));
        drag(middle, c.releasedAt);
        EXPECT_EQ(clicks, c.clicks) << c.what;
        EXPECT_EQ(clicksBelow, c.clicksBelow) << c.what;
        scene->removeAllChildren();
        step(40);  // a quick tap on a new button would be ignored as an accidental double tap
    }
}

// A press may start an animation that resizes the button.
TEST_F(ButtonTest, AButtonThatShrinksWhilePressedIsStillClicked) {
    int clicks = 0;
    Button* button = addCounter(scene, clicks);
    // The handler already runs when the finger goes down. At scale 0 the button has no width left,
    // so the release must not be judged by its current area.
    button->onTouch([=](Ref*, TouchPhase) { button->setScaleX(0); });
    tap(middle);
    EXPECT_EQ(clicks, 1);
}

TEST_F(ButtonTest, AButtonThatIsHiddenWhilePressedIsNotClicked) {
    int clicks = 0;
    Button* button = addCounter(scene, clicks);
    // Unlike a change of size, hiding the button during the press gives up the click, although the
    // finger is lifted at the same place.
    button->onTouch([=](Ref*, TouchPhase) { button->setVisible(false); });
    tap(middle);
    EXPECT_EQ(clicks, 0);
}

TEST_F(ButtonTest, TheTouchHandlerReceivesAllPhases) {
    std::vector<TouchPhase> phases;
    addButton(scene)->onTouch([&](Ref*, TouchPhase phase) { phases.push_back(phase); });
    drag(middle, onItsRightSide);
    drag(middle, elsewhere);
    using enum TouchPhase;
    // Both drags begin and move in the same way. Only the place of the release decides between
    // Ended, which belongs to a click, and Cancelled.
    EXPECT_EQ(phases, (std::vector{Began, Moved, Ended, Began, Moved, Cancelled}));
}

// Handlers that remove their widget

// The handler removes itself and the screen that contains its button, and then still reads a captured
// variable.
TEST_F(ButtonTest, AWidgetStaysAliveWhileItsHandlerRuns) {
    std::string seen;
    Node* screen = Node::create();
    scene->addChild(screen);
    // The handler first replaces itself and then takes its button out of the scene. The captured
    // string is part of the handler, so reading it afterwards works only if both the running
    // handler and its button are kept until the call returns.
    addButton(screen)->onClick([&seen, screen, captured = std::string("still here")](Ref* sender) {
        static_cast<Button*>(sender)->onClick(nullptr);
        screen->removeFromParent();
        seen = captured;
    });
    tap(middle);
    EXPECT_EQ(seen, "still here");
    EXPECT_TRUE(scene->getChildren().empty());
}

TEST_F(ButtonTest, AButtonThatIsRemovedByItsTouchHandlerIsNotClicked) {
    int clicks = 0;
    Button* button = addCounter(scene, clicks);
    // The touch handler gets Ended before the click is delivered. A button that has left the scene
    // by then must not be clicked any more.
    button->onTouch([=](Ref*, TouchPhase phase) {
        if (phase == TouchPhase::Ended) button->removeFromParent();
    });
    tap(middle);
    EXPECT_EQ(clicks, 0);
}

TEST_F(ButtonTest, AButtonCanBeClickedAfterItWasRemovedAndAddedAgain) {
    int clicks = 0;
    // The reference keeps the button alive while it has no parent. Without it, removing the button
    // could delete it before it is added again.
    const RefPtr<Button> button = addCounter(scene, clicks);
    finger(TouchPhase::Began, middle);
    button->removeFromParent();
    // The finger that pressed the button is lifted after the removal. This must not count as a
    // click, nor leave a state behind that spoils the tap after the button is added again.
    finger(TouchPhase::Ended, middle);
    EXPECT_EQ(clicks, 0);
    scene->addChild(button);
    tap(middle);
    EXPECT_EQ(clicks, 1);
}

// Panels. The right edge of the panel goes through the middle of the buttons.

struct PanelTest : ButtonTest {
    // The counter is added before the panel, so the panel and its children cover it. The panel
    // reaches from x = 0 to 200, while the buttons reach from 150 to 250 and stick out on its
    // right.
    PanelTest() {
        addCounter(scene, clicksBelow);
        panel = Layout::create();
        panel->setContentSize({200, 200});
        scene->addChild(panel);
    }
    // Both points lie on the buttons, 10 points to the left and to the right of the panel's edge.
    static constexpr Vec2 insideThePanel{190, 100}, rightOfThePanel{210, 100};
    Layout* panel;
    int clicksBelow = 0;
};

TEST_F(PanelTest, AButtonCannotBeClickedOutsideItsClippingPanel) {
    int clicks = 0;
    addCounter(panel, clicks);
    panel->setClippingEnabled(true);
    tap(insideThePanel);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(clicksBelow, 0);
    // The button in the panel also covers this point, but that part of it is clipped away. The
    // touch must go on to the button below instead of being lost.
    tap(rightOfThePanel);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(clicksBelow, 1);
}

TEST_F(PanelTest, APanelCanSwallowTouches) {
    // A panel lets touches through until it is made touchable itself. After that it stops those
    // inside its own area, while the part of the lower button that sticks out can still be
    // clicked.
    tap(insideThePanel);
    EXPECT_EQ(clicksBelow, 1);
    panel->setTouchEnabled(true);
    tap(insideThePanel);
    EXPECT_EQ(clicksBelow, 1);
    tap(rightOfThePanel);
    EXPECT_EQ(clicksBelow, 2);
}

// Check boxes

TEST_F(ButtonTest, ACheckBoxChangesBeforeItCallsItsHandler) {
    CheckBox* box = CheckBox::create();
    box->setContentSize({40, 40});
    scene->addChild(box);
    std::vector<bool> states;
    box->onChange([&](Ref*) { states.push_back(box->isSelected()); });
    // Setting the state in code does not call the handler. The first tap then turns the box off
    // and the second turns it on again, which gives false and true. The handler reads the state
    // from the box, so a call before the change would record the opposite values.
    box->setSelected(true);
    tap({10, 10});
    tap({10, 10});
    EXPECT_EQ(states, (std::vector{false, true})) << "only taps call the handler";
}

}  // namespace
