// The panels and rows of a screen slide in when it opens. `exitLayer` slides the panels out again and then
// calls the given function.
#include "ScreenFixture.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/Layout.h"
#include "engine/ui/TableView.h"

namespace {

// The positions of the panels outside the screen and on it.
constexpr Vec2 aboveTheScreen{0, 750}, atTheTop{0, 654};
// A panel at the side is 300 wide: it starts at -300 on the left, or at 1334 on the right, where
// it ends at 1334 - 300 = 1034.
constexpr Vec2 leftOfTheScreen{-300, 0}, atTheLeft{0, 0};
constexpr Vec2 rightOfTheScreen{1334, 0}, atTheRight{1034, 0};

class PanelsTest : public ScreenTest {
protected:
    // The panel needs a child, because the tests also look at the opacity of its content: the
    // middle panel fades in through its children.
    Node* addPanel() {
        auto* panel = make<Layout>();
        auto* content = make<Layout>();
        panel->addChild(content);
        screen->addChild(panel);
        return panel;
    }
    // Each exit that runs to its end adds one to `listener.yesses`.
    void leave() { screen->exitLayer({&listener, &Listener::yes}); }

    // Both wait longer than the slowest panels and rows take.
    static void waitForEntrance() { play(1); }
    static void waitForExit() { play(1); }
};

// A screen whose panels are starting to slide in.
class OpeningScreenTest : public PanelsTest {
protected:
    // The panels already exist here, as members are initialised before this body runs. Each call
    // gets the start and the end position; the exit later uses the start position again. The
    // middle panel has no positions because it only fades.
    OpeningScreenTest() {
        screen->topShow(top, aboveTheScreen, atTheTop);
        screen->leftShow(left, leftOfTheScreen, atTheLeft);
        screen->rightShow(right, rightOfTheScreen, atTheRight);
        screen->midShow(middle);
    }

    Node *top = addPanel(), *left = addPanel(), *right = addPanel(), *middle = addPanel();
};

// The panels at the sides slide a little too far and then return.
TEST_F(OpeningScreenTest, PanelsSlideIn) {
    // Added on the left and subtracted on the right, as both panels go too far towards the middle:
    // the left one reaches 20, the right one 1014. The top panel stops at its place.
    constexpr Vec2 overshoot{20, 0};
    constexpr double slideSeconds = 0.15, returnSeconds = 0.1;
    // No time has passed yet, so this checks that the panels are put at their start at once and do
    // not flash up in their final place.
    EXPECT_EQ(top->getPosition(), aboveTheScreen);
    EXPECT_EQ(middle->getChildren()[0]->getOpacity(), 0);
    play(slideSeconds);
    EXPECT_EQ(top->getPosition(), atTheTop);
    EXPECT_EQ(left->getPosition(), atTheLeft + overshoot);
    EXPECT_EQ(right->getPosition(), atTheRight - overshoot);
    play(returnSeconds);
    EXPECT_EQ(left->getPosition(), atTheLeft);
    EXPECT_EQ(right->getPosition(), atTheRight);
    EXPECT_EQ(middle->getChildren()[0]->getOpacity(), 255);
}

// The entrance must be over first, or its movements would mix with those of the exit. The panels
// at the sides fade as well as slide, so the opacity is checked for all four.
TEST_F(OpeningScreenTest, PanelsSlideOut) {
    waitForEntrance();
    leave();
    waitForExit();
    EXPECT_EQ(top->getPosition(), aboveTheScreen);
    EXPECT_EQ(left->getPosition(), leftOfTheScreen);
    EXPECT_EQ(right->getPosition(), rightOfTheScreen);
    for (const Node* panel : {top, left, right, middle}) EXPECT_EQ(panel->getOpacity(), 0);
}

// The server refuses a request that the screen has sent, so the player stays on the screen.
class RefusedRequestTest : public OpeningScreenTest {
protected:
    RefusedRequestTest() { waitForEntrance(); }

    // The screen is not called directly: it has to react to the notification by itself.
    static void refuseRequest() {
        NotificationCenter::getInstance()->postNotification("cmd_connecterrornotback");
    }
    // Two nodes are checked for each panel, because the exit fades the panel itself while the
    // entrance of the middle panel fades its content. Restoring only one of them would leave the
    // panel invisible.
    void expectPanelsInPlace() {
        for (const Node* panel : {top, left, right, middle}) {
            EXPECT_EQ(panel->getOpacity(), 255);
            EXPECT_EQ(panel->getChildren()[0]->getOpacity(), 255);
        }
        EXPECT_EQ(top->getPosition(), atTheTop);
        EXPECT_EQ(left->getPosition(), atTheLeft);
        EXPECT_EQ(right->getPosition(), atTheRight);
    }
};

// No exit has begun, so there is nothing to undo. The check follows without any waiting, so even a
// panel that jumps to its start and slides in again would fail.
TEST_F(RefusedRequestTest, OpenPanelsDoNotMove) {
    refuseRequest();
    expectPanelsInPlace();
}

TEST_F(RefusedRequestTest, PanelsSlideBackInAndCanSlideOutAgain) {
    leave();
    waitForExit();
    refuseRequest();
    waitForEntrance();
    expectPanelsInPlace();

    leave();
    waitForExit();
    // One callback for each exit. The refusal must not stop the second exit from calling back.
    EXPECT_EQ(listener.yesses, 2);
}

// --- Rows

class RowsTest : public PanelsTest, protected TableViewDataSource {
protected:
    static constexpr float outside = 1334, place = 30;  // the x coordinates of a row's content
    static constexpr float rowHeight = 100;

    int rows = 9;
    int numberOfCellsInTableView(TableView*) override { return rows; }
    Size cellSizeForTable(TableView*) override { return {200, rowHeight}; }
    // A new cell gets its content at `place`, but a reused one keeps the content where it was,
    // possibly in the middle of a slide. `slideInRow` is called for both and must cope with that.
    TableViewCell* tableCellAtIndex(TableView* table, int) override {
        TableViewCell* cell = table->dequeueCell();
        if (!cell) {
            cell = TableViewCell::create();
            auto* content = Node::create();
            content->setPosition(place, 40);
            cell->addChild(content);
        }
        screen->slideInRow(table, cell, rowHeight);
        return cell;
    }

    // Three and a half rows are visible.
    TableView* addTable() {
        // A height of 350 shows the rows 0 to 2 and half of row 3, so four rows have cells at the
        // start.
        auto* table = TableView::create(this, {200, 3.5f * rowHeight});
        table->setTopDown(true);
        screen->addChild(table);
        return table;
    }
    // The content moves inside the cell, so the x coordinate of the cell itself would tell
    // nothing. The row must have a cell at that moment.
    static float xOfRow(TableView* table, int row) {
        return table->cellAtIndex(row)->getChildren()[0]->getPositionX();
    }
};

TEST_F(RowsTest, TheVisibleRowsOfATableSlideInOneByOne) {
    constexpr double firstRowSeconds = 0.15;
    constexpr float overshoot = 20;
    TableView* table = addTable();
    table->reloadData();
    for (int row = 0; row <= 3; ++row) EXPECT_EQ(xOfRow(table, row), outside);
    // The rows start one after the other: when row 0 has arrived at 30, row 1 is at its farthest
    // point, 30 - 20 = 10.
    play(firstRowSeconds);
    EXPECT_EQ(xOfRow(table, 0), place);
    EXPECT_NEAR(xOfRow(table, 1), place - overshoot, 1);
    waitForEntrance();
    EXPECT_EQ(xOfRow(table, 3), place);
}

TEST_F(RowsTest, RowsDoNotSlideInWhileThePlayerScrolls) {
    TableView* table = addTable();
    table->reloadData();
    waitForEntrance();
    table->setContentOffset({0, 0});  // scrolls to the last row
    // No time passes after the scrolling, so a row that started outside would be found at 1334.
    EXPECT_EQ(xOfRow(table, rows - 1), place);
}

// Reloading reuses cells whose content is still moving. If a row took its current x for its
// destination, it would stop in the wrong place. The two delays interrupt row 0 early in its slide
// and then row 1 during its own.
TEST_F(RowsTest, RowsReachTheirPlaceEvenIfTheTableIsReloadedMeanwhile) {
    constexpr double firstRowIsSlidingIn = 0.05, secondRowIsSlidingIn = 0.13;
    rows = 2;
    TableView* table = addTable();
    for (double secondsUntilReload : {firstRowIsSlidingIn, secondRowIsSlidingIn}) {
        table->reloadData();
        play(secondsUntilReload);
    }
    table->reloadData();
    waitForEntrance();
    for (int row : {0, 1}) EXPECT_EQ(xOfRow(table, row), place);
}

// --- The callback

TEST_F(RowsTest, ExitLayerCallsBackAfterThePanelsAndRowsHaveLeft) {
    constexpr double shortestExit = 0.05, panelSeconds = 0.2, rowSeconds = 0.2;
    // Encloses the moment of the callback: for an exit of 0.05 seconds, none may have come after
    // 0.025 and one must have come after 0.075. The wait at the start lets newly added panels and
    // rows arrive first.
    const auto expectCallbackAfter = [this](double seconds) {
        constexpr double moment = 0.025;  // shorter than the shortest exit
        waitForEntrance();
        listener.yesses = 0;
        leave();
        play(seconds - moment);
        EXPECT_EQ(listener.yesses, 0);
        play(2 * moment);
        EXPECT_EQ(listener.yesses, 1);
        EXPECT_EQ(listener.last, screen.get());
    };
    // Each step adds something to the same screen, and the expected time grows from 0.05 to 0.25
    // with a panel and to 0.45 with a table. The rows and panels thus leave one after the other,
    // not together.
    expectCallbackAfter(shortestExit);
    screen->downShow(addPanel(), {0, -96}, {0, 0});
    expectCallbackAfter(shortestExit + panelSeconds);
    addTable();
    expectCallbackAfter(shortestExit + panelSeconds + rowSeconds);
}

// Both calls come before any time has passed. The second one is dropped together with its
// callback; it does not replace the first.
TEST_F(PanelsTest, OnlyTheFirstExitCallsBack) {
    Listener second;
    leave();
    screen->exitLayer({&second, &Listener::yes});
    waitForExit();
    EXPECT_EQ(listener.yesses, 1);
    EXPECT_EQ(second.yesses, 0);
}

// The screen is removed while the callback is still pending, and the wait is long enough for it to
// have come.
TEST_F(PanelsTest, ARemovedScreenDoesNotCallBack) {
    leave();
    screen->removeFromParent();
    waitForExit();
    EXPECT_EQ(listener.yesses, 0);
}

}  // namespace
