// A table view is a list that only creates the cells that can be seen. It asks its data source for the
// content of each cell. In these tests, cells are 50 points wide and high.
#include "engine/UiFixture.h"
#include "engine/ui/Button.h"
#include "engine/ui/TableView.h"

using namespace engine;

namespace {

// Checks which cells a table view creates, reuses and drops while it is scrolled, reloaded and
// touched. The fixture is both data source and delegate: the table asks it for the number, size
// and content of cells and reports touches and scrolling to it, and the fixture records these
// calls for the tests to compare. A test that needs another count for the first cells sets it
// before addTable, which already triggers their requests. Later changes of count take effect
// through reloadData, or when the table is next scrolled or tapped.
struct TableViewTest : UiTest, TableViewDataSource, TableViewDelegate {
    int numberOfCellsInTableView(TableView*) override { return count; }
    Size cellSizeForTable(TableView*) override { return {50, 50}; }
    TableViewCell* tableCellAtIndex(TableView* table, int index) override {
        requested.push_back(index);
        // The action is cleared before it runs, because it may reload the table and so enter this
        // method again. Otherwise it would start itself without end.
        if (const auto act = std::exchange(duringNextRequest, nullptr)) act();
        TableViewCell* cell = table->dequeueCell();
        if (cell) {
            ++reused;
        } else {
            cell = TableViewCell::create();
        }
        // A reused cell and a new one must both have the right index here, before they are
        // returned to the table.
        EXPECT_EQ(cell->getIdx(), index);
        return cell;
    }
    void tableCellTouched(TableView*, TableViewCell* cell) override { touched.push_back(cell->getIdx()); }
    void scrollViewDidScroll(ScrollView*) override { ++scrolls; }

    TableView* addTable(Size size, ScrollDirection direction) {
        requested.clear();
        TableView* table = TableView::create(this, size);
        EXPECT_TRUE(requested.empty()) << "no cells are created before the direction is set";
        table->setDirection(direction);
        table->setTopDown(true);
        table->setDelegate(this);
        scene->addChild(table);
        step();
        return table;
    }
    // In a cell that is 50 high, (0, 50) is the upper left corner. The cell must be visible, since
    // cellAtIndex returns null for one that has been scrolled away.
    static Vec2 upperLeftOf(TableView* table, int cell) {
        return table->cellAtIndex(cell)->convertToWorldSpace({0, 50});
    }

    static constexpr int longestGlide = 300;  // frames
    int count = 10;
    std::vector<int> requested, touched;  // indexes of cells
    const std::vector<int> nothing;
    int reused = 0, scrolls = 0;
    std::function<void()> duringNextRequest;
};

// Which cells exist

TEST_F(TableViewTest, OnlyVisibleCellsExist) {
    TableView* table = addTable({120, 50}, ScrollDirection::Horizontal);
    // A width of 120 shows two whole cells and a part of the third.
    EXPECT_EQ(requested, (std::vector{0, 1, 2}));
    EXPECT_EQ(table->cellAtIndex(2)->getPosition(), Vec2(100, 0));
    table->setContentOffset({-60, 0});
    EXPECT_EQ(scrolls, 1);
    // The view now shows the points 60 to 180. Cell 0 ended at 50, so its object is free to be
    // reused for cell 3, which begins at 150.
    EXPECT_EQ(requested, (std::vector{0, 1, 2, 3}));
    EXPECT_EQ(reused, 1);
    EXPECT_FALSE(table->cellAtIndex(0));
    table->setContentOffset({-9999, 0});
    // Ten cells are 500 points long, so the limit is 120 - 500 = -380. The view then shows cells 7
    // to 9.
    EXPECT_EQ(table->getContentOffset(), Vec2(-380, 0));
    EXPECT_TRUE(table->cellAtIndex(9));
    EXPECT_LE(table->getContainer()->getChildren().size(), 3u);
}

TEST_F(TableViewTest, ATopDownTableStartsAtTheTop) {
    TableView* table = addTable({50, 120}, ScrollDirection::Vertical);
    EXPECT_EQ(requested, (std::vector{0, 1, 2}));
    EXPECT_EQ(upperLeftOf(table, 0), Vec2(0, 120));
    table->setContentOffset({0, 0});
    EXPECT_EQ(upperLeftOf(table, 9), Vec2(0, 50)) << "the last cell is at the bottom";
}

TEST_F(TableViewTest, ContentThatIsShorterThanTheViewStaysAtTheTop) {
    count = 2;
    TableView* table = addTable({50, 120}, ScrollDirection::Vertical);
    EXPECT_EQ(upperLeftOf(table, 0), Vec2(0, 120));
    // The two cells are 100 high and the view 120. An offset of 0 would leave a gap of 20 points
    // above cell 0, so the table must not accept it.
    table->setContentOffset({0, 0});
    EXPECT_EQ(upperLeftOf(table, 0), Vec2(0, 120));
}

// Reloading

// A table of ten cells in a view with room for two. It has been scrolled by one and a half cells.
struct ReloadTest : TableViewTest, testing::WithParamInterface<ScrollDirection> {
    // A vertical table starts at 100 - 500 = -400, and scrolling down adds to that. A horizontal
    // one starts at 0, and its content moves to the left.
    ReloadTest() { table->setContentOffset(isHorizontal ? Vec2(-75, 0) : Vec2(0, -400 + 75)); }

    void reload(int newCount) {
        count = newCount;
        table->reloadData();
    }
    // Returns how far a cell is from the beginning of the view.
    float distanceOf(int cell) const {
        const Vec2 position = upperLeftOf(table, cell);
        // World positions grow upwards, so the distance from the upper edge is 100 - y. Both
        // directions can then be tested with the same numbers.
        return isHorizontal ? position.x : 100 - position.y;
    }

    const bool isHorizontal = GetParam() == ScrollDirection::Horizontal;
    TableView* table = addTable({100, 100}, GetParam());
};
INSTANTIATE_TEST_SUITE_P(Directions, ReloadTest,
                         testing::Values(ScrollDirection::Horizontal, ScrollDirection::Vertical));

TEST_P(ReloadTest, ReloadingKeepsTheScrollPosition) {
    EXPECT_EQ(distanceOf(2), 25);
    reload(20);
    // Cell 2 begins at 100, and 100 - 75 = 25. Ten more cells make a vertical content 500 points
    // higher, so its offset has to change from -325 to -825 to keep the cell in place.
    EXPECT_EQ(distanceOf(2), 25);
}

TEST_P(ReloadTest, AShorterTableIsScrolledToItsEnd) {
    reload(3);
    // Three cells are 150 points long, so the table can be scrolled by 50 at most and no longer by
    // 75. Cell 2 is then at 100 - 50 = 50.
    EXPECT_EQ(distanceOf(2), 50);
    table->setViewSize(isHorizontal ? Size(60, 100) : Size(100, 60));
    EXPECT_FALSE(table->cellAtIndex(0)) << "the smaller view only shows the end";
}

TEST_P(ReloadTest, AnEmptyTableHasNoCells) {
    reload(0);
    EXPECT_TRUE(table->getContainer()->getChildren().empty());
}

TEST_F(TableViewTest, ReloadingDoesNotStopAScrollMovement) {
    constexpr bool isAnimated = true;
    constexpr int longestAnimation = 60;  // frames
    count = 100;
    TableView* table = addTable({100, 100}, ScrollDirection::Vertical);
    table->setContentOffset({0, -4000}, isAnimated);
    step(2);
    // Two more cells add 100 points below the others, so the target of the running animation has
    // to move from -4000 to -4100.
    count = 102;
    table->reloadData();
    step(longestAnimation);
    EXPECT_EQ(table->getContentOffset(), Vec2(0, -4100)) << "the same cell, with two more below it";
}

TEST_F(TableViewTest, ReloadingDoesNotStopAFling) {
    count = 100;
    TableView* table = addTable({100, 100}, ScrollDirection::Vertical);
    finger(TouchPhase::Began, {50, 20});
    for (const float y : {40.f, 60.f, 80.f}) finger(TouchPhase::Moved, {50, y});
    finger(TouchPhase::Ended, {50, 80});
    table->reloadData();
    const float whenLifted = table->getContentOffset().y;
    step(longestGlide);
    // The finger moved by 20 points per event, so the table must glide further than one such move.
    EXPECT_GT(table->getContentOffset().y, whenLifted + 20);
}

TEST_F(TableViewTest, TheDataSourceMayRequestAReloadDuringAReload) {
    TableView* table = addTable({50, 100}, ScrollDirection::Vertical);
    // Set after addTable, so that it interrupts the reload below and not the first loading. The
    // outer reload begins with ten cells, and its first request leaves only one, although the view
    // has room for two.
    duringNextRequest = [&] {
        count = 1;
        table->reloadData();
    };
    table->reloadData();
    step();
    EXPECT_TRUE(table->cellAtIndex(0));
    EXPECT_FALSE(table->cellAtIndex(1)) << "there is only one cell now";
}

// The list can change while it is displayed. For example, a reply from the server can remove elements.
TEST_F(TableViewTest, RemovedCellsAreNeitherRequestedNorTouched) {
    TableView* table = addTable({120, 50}, ScrollDirection::Horizontal);
    requested.clear();
    count = 2;
    // For ten cells this offset would show cells 4 to 6. Two cells are shorter than the view, so
    // the table has to return to its beginning and request cells 0 and 1.
    table->setContentOffset({-200, 0});
    EXPECT_EQ(requested, (std::vector{0, 1}));
    count = 1;
    // This is where cell 1 was. No reload has announced the new count, so the table has to notice
    // it when it is tapped.
    tap({75, 25});
    EXPECT_EQ(touched, nothing);
    EXPECT_FALSE(table->cellAtIndex(1));
    tap({25, 25});
    EXPECT_EQ(touched, (std::vector{0}));
}

// Touches. The table shows the first two cells.

struct CellTouchTest : TableViewTest {
    // Holds a reference, so the table stays alive when a test takes it out of the scene.
    RefPtr<TableView> table = addTable({100, 50}, ScrollDirection::Horizontal);
    static constexpr Vec2 firstCell{20, 20}, secondCell{60, 20};
};

TEST_F(CellTouchTest, ATapSelectsACell) {
    tap(secondCell);
    EXPECT_EQ(touched, (std::vector{1}));
    // Cell 2 would begin at 100, just where the view ends.
    tap({120, 20});
    EXPECT_EQ(touched, (std::vector{1})) << "the second tap was outside the view";
}

TEST_F(CellTouchTest, ASwipeSelectsNothing) {
    drag(secondCell, {30, 20});
    EXPECT_EQ(touched, nothing);
    step(longestGlide);
    // The swipe and its glide have moved the cells, so the table is put back before the next
    // positions are used.
    table->setContentOffset({0, 0});
    drag({20, 4}, {20, 46});
    EXPECT_EQ(touched, nothing) << "not even in the direction in which the table cannot scroll";
}

TEST_F(CellTouchTest, ATableThatCannotScrollTreatsASwipeAsATap) {
    table->setScrollEnabled(false);
    // Both ends of this movement lie in cell 1, which reaches from 50 to 100.
    drag({95, 20}, {55, 20});
    EXPECT_EQ(table->getContentOffset(), Vec2(0, 0));
    EXPECT_EQ(touched, (std::vector{1}));
}

TEST_F(CellTouchTest, TouchesCanBeTurnedOff) {
    table->setTouchEnabled(false);
    tap(firstCell);
    EXPECT_EQ(touched, nothing);
}

TEST_F(CellTouchTest, ATapOnAGlidingTableOnlyStopsIt) {
    finger(TouchPhase::Began, {95, 20});
    for (const float x : {75.f, 55.f}) finger(TouchPhase::Moved, {x, 20});
    finger(TouchPhase::Ended, {55, 20});
    step(2);
    tap(secondCell);
    const Vec2 stoppedAt = table->getContentOffset();
    step(longestGlide);
    EXPECT_EQ(table->getContentOffset(), stoppedAt);
    EXPECT_EQ(touched, nothing);
    tap(secondCell);
    // Only the number of touches is checked, because the cell under the finger depends on where
    // the table was stopped.
    EXPECT_EQ(touched.size(), 1u);
}

struct ButtonInCellTest : CellTouchTest {
    void addButton(std::function<void()> act) const {
        Button* button = Button::create();
        button->setContentSize({50, 50});
        // With its anchor in the lower left corner, the button covers the cell exactly, so a tap
        // on the cell meets the button first.
        button->setAnchorPoint({});
        button->onClick([act = std::move(act)](Ref*) { act(); });
        table->cellAtIndex(0)->addChild(button);
    }
};

TEST_F(ButtonInCellTest, AButtonMayReloadTheTable) {
    // The reload runs inside the click, while the button's own cell is among those being reloaded.
    addButton([this] { table->reloadData(); });
    tap(firstCell);
    EXPECT_EQ(touched, nothing) << "the button has swallowed the touch";
    EXPECT_TRUE(table->cellAtIndex(0));
}

TEST_F(ButtonInCellTest, AButtonMayRemoveTheTable) {
    addButton([this] {
        // The reference in table keeps the view alive during this call. The next line gives it up
        // too, so the table may be destroyed while the click of its own button is still being
        // handled.
        table->removeFromParent();
        table = nullptr;
    });
    tap(firstCell);
    EXPECT_TRUE(scene->getChildren().empty());
}

}  // namespace
