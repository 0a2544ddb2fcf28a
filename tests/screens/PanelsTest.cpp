// The panels and rows of a screen slide in when it opens. `exitLayer` slides the panels out again and then
// calls back.
#include <functional>

#include "ScreenFixture.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/Layout.h"
#include "engine/ui/TableView.h"

namespace {

class PanelsTest : public ScreenTest {
protected:
    Node* addPanel() {
        auto* panel = make<Layout>();
        auto* content = make<Layout>();
        panel->addChild(content);
        screen->addChild(panel);
        return panel;
    }
    void leave() { screen->exitLayer({&listener, &Listener::yes}); }
};

// Where the panels are before they slide in and after they have slid out, and where they stop in between.
constexpr Vec2 aboveTheScreen{0, 750}, atTheTop{0, 654};
constexpr Vec2 leftOfTheScreen{-300, 0}, atTheLeft{0, 0};
constexpr Vec2 rightOfTheScreen{1334, 0}, atTheRight{1034, 0};
constexpr Vec2 overshoot{20, 0};
// How long panels and the rows of tables take to leave.
constexpr double panelSeconds = 0.2, rowSeconds = 0.2;

TEST_F(PanelsTest, PanelsSlideInAndOut) {
    Node *top = addPanel(), *left = addPanel(), *right = addPanel(), *middle = addPanel();
    screen->topShow(top, aboveTheScreen, atTheTop);
    screen->leftShow(left, leftOfTheScreen, atTheLeft);
    screen->rightShow(right, rightOfTheScreen, atTheRight);
    screen->midShow(middle);
    EXPECT_EQ(top->getPosition(), aboveTheScreen);
    EXPECT_EQ(middle->getChildren()[0]->getOpacity(), 0);
    wait(0.15);
    EXPECT_EQ(top->getPosition(), atTheTop);
    EXPECT_EQ(left->getPosition(), atTheLeft + overshoot);
    EXPECT_EQ(right->getPosition(), atTheRight - overshoot);
    wait(0.1);
    EXPECT_EQ(left->getPosition(), atTheLeft);
    EXPECT_EQ(right->getPosition(), atTheRight);
    EXPECT_EQ(middle->getChildren()[0]->getOpacity(), 255);

    leave();
    wait(0.2);
    EXPECT_EQ(top->getPosition(), aboveTheScreen);
    EXPECT_EQ(left->getPosition(), leftOfTheScreen);
    EXPECT_EQ(right->getPosition(), rightOfTheScreen);
    for (const Node* panel : {top, left, right, middle}) EXPECT_EQ(panel->getOpacity(), 0);
}

TEST_F(PanelsTest, ARefusedRequestBringsThePanelsBack) {
    Node *top = addPanel(), *left = addPanel(), *middle = addPanel();
    screen->topShow(top, aboveTheScreen, atTheTop);
    screen->leftShow(left, leftOfTheScreen, atTheLeft);
    screen->midShow(middle);
    wait(0.5);
    const auto refuse = [] {
        NotificationCenter::getInstance()->postNotification("cmd_connecterrornotback");
    };
    const auto expectPanelsInPlace = [&] {
        for (const Node* panel : {top, left, middle}) {
            EXPECT_EQ(panel->getOpacity(), 255);
            EXPECT_EQ(panel->getChildren()[0]->getOpacity(), 255);
        }
        EXPECT_EQ(top->getPosition(), atTheTop);
        EXPECT_EQ(left->getPosition(), atTheLeft);
    };
    refuse();
    expectPanelsInPlace();  // open panels do not move

    leave();
    wait(0.5);
    refuse();
    wait(0.5);
    expectPanelsInPlace();

    leave();
    wait(0.5);
    EXPECT_EQ(listener.yesses, 2) << "The screen can be closed again.";
}

class RowsTest : public PanelsTest, protected TableViewDataSource {
protected:
    static constexpr float outside = 1334, place = 30;  // the x coordinates of a row's content
    static constexpr float rowHeight = 100;

    int rows = 9;
    int numberOfCellsInTableView(TableView*) override { return rows; }
    Size cellSizeForTable(TableView*) override { return {200, rowHeight}; }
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

    static float xOfRow(TableView* table, int row) {
        return table->cellAtIndex(row)->getChildren()[0]->getPositionX();
    }
};

TEST_F(RowsTest, TheFirstRowsOfATableSlideInOneByOne) {
    auto* table = TableView::create(this, {200, 350});
    table->setTopDown(true);
    screen->addChild(table);
    table->reloadData();
    EXPECT_EQ(xOfRow(table, 0), outside);
    EXPECT_EQ(xOfRow(table, 3), outside) << "Only the edge of this row is visible.";
    wait(0.15);
    EXPECT_EQ(xOfRow(table, 0), place);
    EXPECT_NEAR(xOfRow(table, 1), place - 20, 1) << "It overshoots its place.";
    wait(0.3);
    EXPECT_EQ(xOfRow(table, 3), place);
    table->setContentOffset({0, 0});  // scrolls to the last row
    EXPECT_EQ(xOfRow(table, 8), place) << "Rows do not slide in while scrolling.";
}

TEST_F(RowsTest, RowsReachTheirPlaceEvenIfTheTableIsReloaded) {
    rows = 2;
    auto* table = TableView::create(this, {200, 350});
    screen->addChild(table);
    for (double pause : {0.05, 0.13, 1.0}) {
        table->reloadData();
        wait(pause);
    }
    for (int row : {0, 1}) EXPECT_EQ(xOfRow(table, row), place);
}

TEST_F(RowsTest, ExitLayerCallsBackAfterThePanelsAndRowsHaveLeft) {
    const auto expectCallbackAfter = [this](double seconds) {
        listener.yesses = 0;
        wait(1);  // until everything has slid in
        leave();
        wait(seconds - 0.02);
        EXPECT_EQ(listener.yesses, 0);
        wait(0.04);
        EXPECT_EQ(listener.yesses, 1);
        EXPECT_EQ(listener.last, screen.get());
    };
    constexpr double shortestExit = 0.05;
    expectCallbackAfter(shortestExit);
    screen->downShow(addPanel(), {0, -96}, {0, 0});
    expectCallbackAfter(shortestExit + panelSeconds);
    screen->addChild(TableView::create(this, {200, 350}));
    expectCallbackAfter(shortestExit + panelSeconds + rowSeconds);
}

TEST_F(PanelsTest, OnlyTheFirstExitCallsBack) {
    Listener second;
    leave();
    screen->exitLayer({&second, &Listener::yes});
    wait(1);
    EXPECT_EQ(listener.yesses, 1);
    EXPECT_EQ(second.yesses, 0);
}

TEST_F(PanelsTest, ARemovedScreenDoesNotCallBack) {
    leave();
    screen->removeFromParent();
    wait(1);
    EXPECT_EQ(listener.yesses, 0);
}

}  // namespace
