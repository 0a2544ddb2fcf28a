/*
 * Checks buttons, panels, pictures, text fields and text widgets by placing them in the fixture's
 * scene, sending taps, drags and typed text, and reading back sizes, states and handler calls.
 * Touches go through the scene, so the order of the children decides which widget gets them.
 * Handlers count or record what reached them in local variables of the test. Where drawing or
 * typed text matters, the test runs a frame with `step()` before it looks at the result.
 */
#include <functional>

#include "engine/UiFixture.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LoadingBar.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

struct WidgetTest : UiTest {
    // The button is centred on `place`: at (200, 100) it covers x from 150 to 250 and y from 80 to
    // 120, and the points used below rely on this. The parent keeps it alive, not the returned
    // pointer.
    Button* addButton(Node* parent, Vec2 place) {
        Button* button = Button::create();
        button->setContentSize({100, 40});
        button->setPosition(place);
        parent->addChild(button);
        return button;
    }
};

// Two buttons lie at the same place, with the one added last on top. Each case changes only the
// upper one, so `clicksBelow` tells whether the touch got through to the lower one.
TEST_F(WidgetTest, ClicksReachTheRightWidget) {
    struct Case {
        const char* name;
        std::function<void(Button&)> prepare;
        Vec2 release;
        int clicks, clicksBelow;
    };
    // The x of `inside` is the right edge of the button, 200 + 50 = 250, so the edge still counts
    // as a hit.
    const Vec2 inside(250, 110), outside(400, 100);
    auto nothing = [](Button&) {};
    const Case cases[] = {
        {"release inside", nothing, inside, 1, 0},
        {"release outside", nothing, outside, 0, 0},
        {"without opacity", [](Button& b) { b.setOpacity(0); }, inside, 1, 0},
        {"dimmed", [](Button& b) { b.setBright(false); }, inside, 1, 0},
        {"hidden", [](Button& b) { b.setVisible(false); }, inside, 0, 1},
        {"disabled", [](Button& b) { b.setEnabled(false); }, inside, 0, 1},
        {"touch disabled", [](Button& b) { b.setTouchEnabled(false); }, inside, 0, 1},
        {"not swallowing", [](Button& b) { b.setSwallowTouches(false); }, inside, 1, 1},
        {"scaled to 0 while pressed",
         [](Button& b) {
             // This runs as soon as the finger is down. The button then has no width, but the
             // press that began on it still ends as a click.
             b.onTouch([](Ref* sender, TouchPhase) { static_cast<Button*>(sender)->setScaleX(0); });
         },
         inside, 1, 0},
        {"hidden while pressed",
         [](Button& b) {
             // The upper button has taken the press from the start, so the lower one gets nothing,
             // although the upper one is hidden before the release.
             b.onTouch([](Ref* sender, TouchPhase) { static_cast<Button*>(sender)->setVisible(false); });
         },
         inside, 0, 0},
    };
    for (const Case& c : cases) {
        int clicks = 0, clicksBelow = 0;
        addButton(scene, {200, 100})->onClick([&](Ref*) { ++clicksBelow; });
        Button* button = addButton(scene, {200, 100});
        button->onClick([&](Ref*) { ++clicks; });
        c.prepare(*button);
        drag({200, 100}, c.release);
        EXPECT_EQ(clicks, c.clicks) << c.name;
        EXPECT_EQ(clicksBelow, c.clicksBelow) << c.name;
        // Otherwise the buttons of one case would lie under those of the next, with handlers that
        // refer to counters that no longer exist.
        scene->removeAllChildren();
    }
}

TEST_F(WidgetTest, TheTouchHandlerReceivesAllPhases) {
    std::vector<TouchPhase> phases;
    Button* button = addButton(scene, {200, 100});
    button->onTouch([&](Ref*, TouchPhase phase) { phases.push_back(phase); });
    drag({200, 100}, {210, 100});
    drag({200, 100}, {300, 300});
    using enum TouchPhase;
    EXPECT_EQ(phases, (std::vector{Began, Moved, Ended, Began, Moved, Cancelled}));
}

TEST_F(WidgetTest, AWidgetStaysAliveWhileItsHandlersRun) {
    // The handler removes the screen with the button and then reads one of its own captured variables.
    std::string seen;
    Node* screen = Node::create();
    scene->addChild(screen);
    Button* button = addButton(screen, {200, 100});
    button->onClick([&seen, screen, kept = std::string("still here")](Ref* sender) {
        // Clears the stored handler while it runs. `kept` lives inside that handler, so the
        // function has to stay alive until the call returns.
        static_cast<Button*>(sender)->onClick(nullptr);
        screen->removeFromParent();
        seen = kept;
    });
    screen = nullptr;
    tap({200, 100});
    EXPECT_EQ(seen, "still here");
    EXPECT_TRUE(scene->getChildren().empty());

    bool clicked = false;
    button = addButton(scene, {200, 100});
    button->onTouch([](Ref* sender, TouchPhase phase) {
        if (phase == TouchPhase::Ended) static_cast<Node*>(sender)->removeFromParent();
    });
    button->onClick([&](Ref*) { clicked = true; });
    tap({200, 100});
    EXPECT_FALSE(clicked) << "a removed widget does not call its handlers";
}

TEST_F(WidgetTest, HandlersSurviveACleanup) {
    int clicks = 0;
    RefPtr<Button> button = addButton(scene, {200, 100});
    button->onClick([&](Ref*) { ++clicks; });
    finger(TouchPhase::Began, {200, 100});
    button->removeFromParent();
    // The button is outside the scene, so this release must not complete the click. The one click
    // counted at the end comes from the tap after its return.
    finger(TouchPhase::Ended, {200, 100});
    scene->addChild(button);
    tap({200, 100});
    EXPECT_EQ(clicks, 1);
}

TEST_F(WidgetTest, PanelsCanClipAndSwallowTouches) {
    int clicks = 0, below = 0;
    addButton(scene, {200, 100})->onClick([&](Ref*) { ++below; });
    Layout* panel = Layout::create();
    panel->setContentSize({200, 200});
    panel->setClippingEnabled(true);
    scene->addChild(panel);
    addButton(panel, {200, 100})->onClick([&](Ref*) { ++clicks; });  // its right half is outside the panel
    tap({190, 100});
    tap({210, 100});
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(below, 1);
    panel->setTouchEnabled(true);
    // A panel that takes touches still lets its child go first: this point is just inside the
    // button's corner. The next one is on the panel, but outside the buttons, which end at y =
    // 120.
    tap({152, 82});
    tap({160, 150});
    EXPECT_EQ(clicks, 2);
}

TEST_F(WidgetTest, AWidgetHasTheSizeOfItsPictureUnlessItIsFixed) {
    writePicture("small.png", 20, 10);
    writePicture("large.png", 60, 30);
    ImageView* image = ImageView::create("small.png");
    EXPECT_EQ(image->getContentSize(), Size(20, 10));
    EXPECT_TRUE(image->setPicture("large.png"));
    EXPECT_EQ(image->getContentSize(), Size(60, 30));
    EXPECT_FALSE(image->setPicture(""));
    EXPECT_FALSE(image->setPicture("absent.png"));
    EXPECT_EQ(image->getPicture(), "large.png");
    image->setContentSize({7, 8});
    image->setPicture("small.png");
    EXPECT_EQ(image->getContentSize(), Size(7, 8));
    EXPECT_EQ(Button::create("small.png")->getContentSize(), Size(20, 10));
    EXPECT_EQ(faults().size(), 1u);
}

TEST_F(WidgetTest, ALoadingBarShowsAPartOfItsPicture) {
    writePicture("bar.png", 100, 10);
    Recorder& recorder = record();
    LoadingBar* bar = LoadingBar::create("bar.png", 25);
    // With its corner at the origin, the bar's drawn corners can be read as percentages: 25
    // percent of 100 pixels ends at x = 25.
    bar->setAnchorPoint({});
    scene->addChild(bar);
    step();
    ASSERT_EQ(recorder.corners.size(), 4u);
    EXPECT_EQ(recorder.corners[1].position, Vec2(25, 0));
    bar->setFromRight(true);
    step();
    EXPECT_EQ(recorder.corners[0].position, Vec2(75, 0));
    EXPECT_EQ(recorder.corners[1].position, Vec2(100, 0));
    // Values are limited to 0 to 100. NaN compares false with both limits, so it needs its own
    // rule and becomes 0.
    for (auto [value, kept] : {std::pair(150.0f, 100.0f), {-3.0f, 0.0f}, {NAN, 0.0f}}) {
        bar->setPercent(value);
        EXPECT_EQ(bar->getPercent(), kept);
    }
}

TEST_F(WidgetTest, ACheckBoxChangesBeforeItCallsItsHandler) {
    CheckBox* box = CheckBox::create();
    box->setContentSize({40, 40});
    scene->addChild(box);
    std::vector<bool> states;
    box->onChange([&](Ref* sender) { states.push_back(static_cast<CheckBox*>(sender)->isSelected()); });
    // A change made in code does not call the handler, so the list starts with the first tap,
    // which switches the box off.
    box->setSelected(true);
    tap({10, 10});
    tap({10, 10});
    EXPECT_EQ(states, (std::vector{false, true}));
}

struct Typist : EditBoxDelegate {
    int returns = 0;
    void editBoxReturn(EditBox*) override { ++returns; }
};

TEST_F(WidgetTest, TypingReplacesASuggestion) {
    EditBox* box = EditBox::create({200, 40});
    scene->addChild(box);
    // A letter replaces the whole suggestion. A backspace edits it instead, from "Wren" to "Wre"
    // and then "Wres". Without typing, the suggestion stays as the text.
    for (auto [typed, text] : {std::pair("M", "M"), {"\bs", "Wres"}, {"", "Wren"}}) {
        box->suggest("Wren");
        box->openKeyboard();
        Input::text(typed);
        step();
        EXPECT_EQ(box->getText(), text);
        box->closeKeyboard();
    }
}

TEST_F(WidgetTest, AnEditBoxOnlyAcceptsTextThatFits) {
    Typist typist;
    EditBox* box = EditBox::create({200, 40});
    box->setPosition({200, 100});
    box->setMaxLength(4);
    box->setDelegate(&typist);
    scene->addChild(box);
    auto type = [&](const char* text) {
        Input::text(text);
        step();
    };
    type("x");
    EXPECT_EQ(box->getText(), "") << "the keyboard is closed";
    tap({200, 100});
    ASSERT_TRUE(box->isOpen());
    // The tab is dropped without using up a place, so the fourth character is the b, and c and d
    // are refused.
    type("a中文\tbcd");
    EXPECT_EQ(box->getText(), "a中文b") << "four characters, not bytes";
    type("\b\b");
    EXPECT_EQ(box->getText(), "a中");
    type("🏳️‍🌈e\u0301");
    EXPECT_EQ(box->getText(), "a中🏳️‍🌈e\u0301") << "a flag of four parts is one character";
    type("\b\b");
    EXPECT_EQ(box->getText(), "a中") << "and is deleted as a whole";
    type("\u202e");
    type("\u200b");
    // This is half of a surrogate pair written as UTF-8, which is not valid text.
    type("\xed\xa0\xbd");
    EXPECT_EQ(box->getText(), "a中") << "invisible characters are ignored";
    // The second limit counts something finer than characters, because the flag would only be the
    // third character of four. The z after it is still accepted, so a refused character does not
    // end the input.
    box->setMaxLength(4, 5);
    type("🏳️‍🌈z\n");
    EXPECT_EQ(box->getText(), "a中z") << "a flag that is too long for the server is not cut";
    EXPECT_FALSE(box->isOpen());
    EXPECT_EQ(typist.returns, 1);

    tap({200, 100});
    tap({600, 600});
    EXPECT_FALSE(box->isOpen()) << "a tap elsewhere closes it";
    EXPECT_EQ(typist.returns, 2);

    tap({200, 100});
    box->onExit();
    box->onEnter();
    EXPECT_FALSE(box->isOpen());
    EXPECT_FALSE(Input::hasTextReader());
    EXPECT_EQ(scene->getChildren().size(), 1u) << "the box has removed its helper node";
    box->setNumeric(true);
    box->setText("-1a2");
    EXPECT_EQ(box->getText(), "-12");
}

TEST_F(WidgetTest, ATextFieldThatLeavesDoesNotCloseTheKeyboardOfAnother) {
    EditBox* first = EditBox::create({200, 40});
    EditBox* second = EditBox::create({200, 40});
    for (EditBox* box : {first, second}) {
        scene->addChild(box);
        // The second box takes the keyboard over from the first, which is therefore no longer the
        // reader when it leaves.
        box->openKeyboard();
    }
    first->removeFromParent();
    Input::text("a");
    step();
    EXPECT_EQ(second->getText(), "a");
}

TEST_F(WidgetTest, RichTextWrapsAtItsWidth) {
    writePicture("coin.png", 30, 30);
    float word = Label::measure("word ", "msyh.ttf", 20).width;
    // There is room for two and a half words, so the third word starts a new line.
    RichText* text = RichText::create({word * 2.5f, 200});
    text->addText(0, {}, 255, "word word word", "msyh.ttf", 20);
    float two = text->getTextSize().height;
    EXPECT_LE(text->getTextSize().width, word * 2.5f);
    text->addPicture(1, {}, 255, "coin.png");
    text->addText(2, {}, 255, "\nend", "msyh.ttf", 20);
    EXPECT_GT(text->getTextSize().height, two);
    ASSERT_EQ(text->getChildren().size(), 4u);
    auto childAt = [&](size_t i) { return text->getChildren()[i]->getPosition(); };
    EXPECT_EQ(childAt(0).x, 0);
    EXPECT_LT(childAt(1).y, childAt(0).y);
    EXPECT_EQ(childAt(2).y, childAt(1).y) << "the picture follows the last word";
    EXPECT_EQ(childAt(3).x, 0);

    text->clear();
    text->addText(0, {}, 255, std::string(60, 'w'), "msyh.ttf", 20);
    EXPECT_LE(text->getTextSize().width, word * 2.5f) << "a word that is longer than the line is split";

    text->clear();
    text->addText(0, {}, 255, "word don\u2019t", "msyh.ttf", 20);
    // The apostrophe still fits on the line, but the t does not. The break has to fall at the
    // space, not after the apostrophe.
    text->setContentSize({Label::measure("word don\u2019", "msyh.ttf", 20).width, 200});
    // The result is not needed here. The call makes the text arrange its children for the new
    // width.
    text->getTextSize();
    ASSERT_EQ(text->getChildren().size(), 2u);
    EXPECT_EQ(dynamic_cast<Label*>(text->getChildren()[1])->getString(), "don\u2019t");
}

TEST_F(WidgetTest, ATextWidgetIsAsLargeAsItsText) {
    Text* text = Text::create("one two three", "msyh.ttf", 20);
    Size line = text->getContentSize();
    EXPECT_EQ(line.width, Label::measure("one two three", "msyh.ttf", 20).width);
    // The height acts as a minimum: 0 grows to fit the wrapped lines, while the 300 below is more
    // than the text needs and is kept.
    text->setContentSize({line.width / 2 + 5, 0});
    EXPECT_GT(text->getContentSize().height, line.height * 1.5f)
        << "the text is wrapped and the widget grows";
    text->setContentSize({line.width, 300});
    EXPECT_EQ(text->getContentSize().height, 300);
}

}  // namespace
