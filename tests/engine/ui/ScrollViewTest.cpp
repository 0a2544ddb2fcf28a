// Scrolling with one finger, two fingers and the mouse wheel. A view of 200 x 200 points shows a part of a
// larger content. Its offset is the position of the content's lower left corner.
#include "engine/UiFixture.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"

using namespace engine;

namespace {

// Checks how a scroll view turns touches, wheel turns and direct calls into a content offset, and
// when a widget inside or in front of it gets or loses the input. The tests send input with
// finger, drag, secondFinger or turnWheel, let frames pass with step, and then compare the offset
// with the expected one. The fixture is also the delegate of the views, so scrolls counts their
// reports during a test. Derived fixtures add what a group of tests shares, such as a button, a
// nested view or the wheel.
struct ScrollViewTest : UiTest, ScrollViewDelegate {
    void scrollViewDidScroll(ScrollView*) override { ++scrolls; }

    // Adds a view whose content is 600 points high, and scrolls it to the top.
    ScrollView* addHighView(Node* parent) {
        ScrollView* view = ScrollView::create({200, 200});
        view->setDirection(ScrollDirection::Vertical);
        view->setInnerSize({200, 600});
        view->scrollToTop();
        // The delegate is set after scrollToTop, so placing the content is not counted and scrolls
        // is still 0 when a test begins.
        view->setDelegate(this);
        parent->addChild(view);
        return view;
    }
    static Button* makeButton(Size size) {
        Button* button = Button::create();
        button->setContentSize(size);
        return button;
    }
    // Sends one event of finger 1 and lets a frame pass, so that the view can react before the
    // next event or check.
    static void secondFinger(TouchPhase phase, Vec2 position) {
        Input::touch(1, phase, position);
        step();
    }
    // The view is 200 high and the content 600, so the upper end is shown at 200 - 600 = -400.
    // Scrolling down raises y until it reaches 0.
    static constexpr Vec2 top{0, -400}, bottom{0, 0};  // the offsets of this view
    static constexpr float tooShortToScroll = 9;       // points
    // An upper bound and not the expected duration: after this many frames a view must be at rest.
    static constexpr int longestGlide = 600;           // frames
    int scrolls = 0;
};

// Clicking or scrolling

struct ButtonInViewTest : ScrollViewTest {
    ButtonInViewTest() {
        Button* button = makeButton({200, 60});
        // The top offset moves the content down by 400, so a height of 500 in the content is 500 -
        // 400 = 100 in the view.
        button->setPosition({100, 500});  // in the middle of the view
        button->onClick([this](Ref*) { ++clicks; });
        button->onTouch([this](Ref*, TouchPhase phase) { phases.push_back(phase); });
        view->addChild(button);
    }
    // Initialized before the constructor body runs, which adds the button to it.
    ScrollView* view = addHighView(scene);
    int clicks = 0;
    std::vector<TouchPhase> phases;
};

TEST_F(ButtonInViewTest, ATouchThatHardlyMovesIsAClick) {
    drag({100, 100}, {100, 100 + tooShortToScroll});
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(view->getContentOffset(), top);
}

TEST_F(ButtonInViewTest, MovingTheFingerScrollsTheViewAndReleasesTheButton) {
    finger(TouchPhase::Began, {100, 100});
    finger(TouchPhase::Moved, {100, 130});
    // The button gets Began because the touch may still become a click. Once the view takes the
    // movement, the button gets Cancelled instead of Moved, and the later Ended must not click it.
    EXPECT_EQ(phases, (std::vector{TouchPhase::Began, TouchPhase::Cancelled}));
    // All 30 points count, including those that the finger needed before its movement was taken
    // for scrolling.
    EXPECT_EQ(view->getContentOffset(), top + Vec2(0, 30));
    EXPECT_EQ(scrolls, 1);
    finger(TouchPhase::Ended, {100, 130});
    EXPECT_EQ(clicks, 0);
}

// Gliding

TEST_F(ScrollViewTest, AFlingGlidesToTheEnd) {
    ScrollView* view = addHighView(scene);
    finger(TouchPhase::Began, {100, 50});
    for (const float y : {80.f, 110.f, 140.f, 170.f}) finger(TouchPhase::Moved, {100, y});
    finger(TouchPhase::Ended, {100, 170});
    // Four moves of 30 points bring the offset to -400 + 120 = -280, so only gliding can cover the
    // rest.
    const float whenLifted = view->getContentOffset().y;
    step();
    EXPECT_GT(view->getContentOffset().y, whenLifted);
    step(longestGlide);
    EXPECT_EQ(view->getContentOffset(), bottom);
}

TEST_F(ScrollViewTest, AGlideSlowsDownBeforeItsEnd) {
    ScrollView* view = addHighView(scene);
    for (const float speed : {30.f, 50.f}) {  // points per frame; the second flick reaches the end sooner
        SCOPED_TRACE(speed);
        // The first flick ends at the bottom, so the second one needs the view back at the top.
        view->setContentOffset(top);
        finger(TouchPhase::Began, {100, 0});
        for (int frame = 1; frame <= 4; ++frame) {
            finger(TouchPhase::Moved, {100, speed * static_cast<float>(frame)});
        }
        finger(TouchPhase::Ended, {100, speed * 4});
        // The first step of the glide is compared with the speed of the finger: for 30 points per
        // frame it may be at most 30 and must be more than 22.5.
        float lastOffset = view->getContentOffset().y, lastStep = speed;
        while (lastOffset < bottom.y) {
            step();
            const float newStep = view->getContentOffset().y - lastOffset;
            // An ASSERT leaves the test when the view stands still. With an EXPECT, the loop would
            // not end if a glide stopped short of the bottom.
            ASSERT_GT(newStep, 0);
            EXPECT_LE(newStep, lastStep);
            EXPECT_GT(newStep, lastStep - speed / 4) << "the speed changes gradually";
            lastOffset = view->getContentOffset().y;
            lastStep = newStep;
        }
        EXPECT_LT(lastStep, speed / 4);
    }
}

TEST_F(ScrollViewTest, AViewDoesNotGlideIfTheFingerRestsBeforeItIsLifted) {
    ScrollView* view = addHighView(scene);
    finger(TouchPhase::Began, {100, 100});
    constexpr int restingFrames = 20;
    // The first call moves the finger by 30 points and the other 19 repeat the same place, so its
    // speed has dropped to zero when it is lifted.
    for (int i = 0; i < restingFrames; ++i) finger(TouchPhase::Moved, {100, 130});
    finger(TouchPhase::Ended, {100, 130});
    step(longestGlide);
    EXPECT_EQ(view->getContentOffset(), top + Vec2(0, 30));
}

// Positions

TEST_F(ScrollViewTest, ScaledContentStaysUnderTheFinger) {
    Node* panel = Node::create();
    panel->setScale(0.5f);
    scene->addChild(panel);
    ScrollView* view = addHighView(panel);
    finger(TouchPhase::Began, {50, 30});
    finger(TouchPhase::Moved, {50, 80});
    // The panel shows the view at half its size, so 50 points on the screen are 100 points of the
    // content, and the offset goes from -400 to -300.
    EXPECT_EQ(view->getContentOffset(), top + Vec2(0, 50 / 0.5f));
}

TEST_F(ScrollViewTest, OffsetsAreLimitedToTheContent) {
    ScrollView* view = ScrollView::create({100, 100}, Node::create());
    view->setDirection(ScrollDirection::Horizontal);
    view->setInnerSize({300, 80});
    view->setDelegate(this);
    scene->addChild(view);
    view->setContentOffset({-500, 7});
    // The view is 100 wide and the content 300, so x ranges from -200 to 0 and -500 is cut to
    // -200. The 7 has no effect because the view scrolls horizontally.
    EXPECT_EQ(view->getContentOffset(), Vec2(-200, 0));
    EXPECT_EQ(scrolls, 1) << "the delegate is called at once";
    view->setInnerSize({0, 80});
    drag({50, 50}, {10, 50});
    EXPECT_EQ(view->getContentOffset(), Vec2(0, 0)) << "there is nothing to scroll";
}

TEST_F(ScrollViewTest, ScrollingToAnOffsetCanBeAnimated) {
    constexpr bool isAnimated = true;
    constexpr int longestAnimation = 60;  // frames
    ScrollView* view = addHighView(scene);
    view->setContentOffset(bottom, isAnimated);
    // The call only starts the movement. Five frames must be too few to finish it, and 60 more
    // must be enough.
    EXPECT_EQ(view->getContentOffset(), top);
    step(5);
    EXPECT_GT(view->getContentOffset().y, top.y);
    EXPECT_LT(view->getContentOffset().y, bottom.y);
    step(longestAnimation);
    EXPECT_EQ(view->getContentOffset(), bottom);
}

// Two fingers

TEST_F(ScrollViewTest, ASecondFingerScrollsOnlyAfterTheFirstIsLifted) {
    ScrollView* view = addHighView(scene);
    finger(TouchPhase::Began, {50, 50});
    secondFinger(TouchPhase::Began, {150, 50});
    finger(TouchPhase::Moved, {50, 90});
    secondFinger(TouchPhase::Moved, {150, 70});
    EXPECT_EQ(view->getContentOffset(), top + Vec2(0, 40)) << "only the first finger scrolls";
    finger(TouchPhase::Ended, {50, 90});
    // The second finger counts from where it was at the takeover: 130 - 70 = 60. Counting from its
    // first position, 50, would make the content jump by the 20 points that were ignored before.
    secondFinger(TouchPhase::Moved, {150, 130});
    EXPECT_EQ(view->getContentOffset(), top + Vec2(0, 40 + 60)) << "the second finger has taken over";
}

TEST_F(ScrollViewTest, AViewForgetsFingersThatAreLifted) {
    ScrollView* view = addHighView(scene);
    finger(TouchPhase::Began, {50, 50});
    secondFinger(TouchPhase::Began, {150, 50});
    finger(TouchPhase::Moved, {50, 90});
    finger(TouchPhase::Ended, {50, 90});
    secondFinger(TouchPhase::Moved, {150, 110});
    secondFinger(TouchPhase::Ended, {150, 110});
    step(longestGlide);
    // The length of the glide is not predicted, so the next movement is measured from wherever the
    // view has stopped.
    const Vec2 atRest = view->getContentOffset();
    // If the view still remembered a lifted finger, it could treat this one as an additional
    // finger and ignore it.
    finger(TouchPhase::Began, {50, 130});
    finger(TouchPhase::Moved, {50, 100});
    EXPECT_EQ(view->getContentOffset(), atRest - Vec2(0, 30));
}

// A tap has just opened a page that scrolls vertically and contains a row of buttons that scrolls
// horizontally. The engine ignores a second tap, which may be an accidental double tap, but not a swipe.
struct SecondTouchTest : ScrollViewTest {
    SecondTouchTest() {
        // Large enough to receive the tap at start. It is removed before the page is built, so the
        // next touch at the same place meets the page.
        Button* opener = makeButton({400, 400});
        scene->addChild(opener);
        tap(start);
        opener->removeFromParent();

        page = addHighView(scene);
        // Halfway between the top and the bottom, so the page has room for 200 points both ways
        // and no limit can hide unwanted scrolling.
        page->setContentOffset(pageBefore);
        row = ScrollView::create({200, 600});
        row->setDirection(ScrollDirection::Horizontal);
        row->setInnerSize({600, 600});
        page->addChild(row);
        Button* button = makeButton({1200, 1200});
        button->onTouch([this](Ref*, TouchPhase) { ++touches; });
        row->addChild(button);
    }
    // Each phase counts, even Began and Cancelled, so the button must not notice the touches at
    // all.
    void TearDown() override { EXPECT_EQ(touches, 0) << "no test presses the button"; }

    // Moves in two halves, for example from y = 100 over 80 to 60, and leaves the finger down. A
    // test can then lift it, or check the offset before any glide.
    static void moveFingerTo(Vec2 end) {
        finger(TouchPhase::Began, start);
        finger(TouchPhase::Moved, (start + end) * 0.5f);
        finger(TouchPhase::Moved, end);
    }
    static constexpr Vec2 start{100, 100}, pageBefore{0, -200};
    ScrollView *page, *row;
    int touches = 0;
};

TEST_F(SecondTouchTest, ASecondTapIsIgnored) {
    for (const Vec2 end : {start, start + Vec2(0, tooShortToScroll)}) {
        moveFingerTo(end);
        finger(TouchPhase::Ended, end);
        EXPECT_EQ(page->getContentOffset(), pageBefore);
        EXPECT_EQ(row->getContentOffset(), Vec2());
    }
}

TEST_F(SecondTouchTest, ASwipeUpOrDownScrollsThePage) {
    moveFingerTo(start + Vec2(0, -40));
    EXPECT_EQ(page->getContentOffset(), pageBefore + Vec2(0, -40));
    EXPECT_EQ(row->getContentOffset(), Vec2());
}

TEST_F(SecondTouchTest, ASwipeToTheSideScrollsTheRow) {
    moveFingerTo(start + Vec2(-40, 0));
    EXPECT_EQ(page->getContentOffset(), pageBefore);
    // The row lies inside the page, so both could take the swipe. Its direction decides, and the
    // other view must stay where it is.
    EXPECT_EQ(row->getContentOffset(), Vec2(-40, 0));
}

TEST_F(SecondTouchTest, ACoveredViewDoesNotScroll) {
    // Added to the scene after the page, so it lies in front and has to keep the touch from the
    // page.
    scene->addChild(makeButton({400, 400}));
    moveFingerTo(start + Vec2(0, -40));
    EXPECT_EQ(page->getContentOffset(), pageBefore);
}

// The mouse wheel

struct WheelTest : ScrollViewTest {
    // Turns the wheel once for each distance, and waits until the view has stopped.
    static void turnWheel(std::initializer_list<float> distances, Vec2 position = {100, 100}) {
        constexpr int longestMovement = 30;  // frames
        for (const float distance : distances) {
            Input::wheel(position, distance);
            // Just one frame passes between two turns, so the next turn can arrive while the view
            // is still moving.
            step();
        }
        step(longestMovement);
    }
    ScrollView* view = addHighView(scene);
};

TEST_F(WheelTest, TheWheelScrollsTheViewUnderTheMouse) {
    turnWheel({-90, -60});
    EXPECT_EQ(view->getContentOffset(), top + Vec2(0, 90 + 60)) << "two quick turns add up";
    turnWheel({-60}, {300, 100});
    EXPECT_EQ(view->getContentOffset(), top + Vec2(0, 90 + 60)) << "the mouse was outside";
    // From -250, a turn of 900 would lead far beyond the upper end, so the offset is cut to -400.
    turnWheel({900});
    EXPECT_EQ(view->getContentOffset(), top);
}

TEST_F(WheelTest, TheWheelDoesNotReachACoveredView) {
    int clicks = 0;
    Button* cover = makeButton({400, 400});
    cover->onClick([&](Ref*) { ++clicks; });
    scene->addChild(cover);
    turnWheel({-90});
    EXPECT_EQ(view->getContentOffset(), top);
    EXPECT_EQ(clicks, 0);
}

}  // namespace
