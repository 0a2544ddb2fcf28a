/*
 * Moves scroll views and tables with fingers, the mouse wheel and direct calls, and checks how far
 * the content goes and which buttons or cells react. An offset is the place of the content's lower
 * left corner in the view: content of 600 points in a view of 200 is at its top at -400 and at its
 * bottom at 0. The fixtures are the delegates and count the scroll calls, and the table fixture
 * also supplies the cells and logs each request and touch. Gliding, animated scrolling and the
 * pause after a tap need frames, so the numbers of steps between the calls are part of the tests.
 */
#include "engine/UiFixture.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TableView.h"

using namespace engine;

namespace {

struct ScrollTest : UiTest, ScrollViewDelegate {
    void scrollViewDidScroll(ScrollView*) override { ++calls; }
    int calls = 0;
};

TEST_F(ScrollTest, AFingerEitherClicksOrScrolls) {
    ScrollView* view = ScrollView::create({200, 200});
    view->setDirection(ScrollDirection::Vertical);
    view->setInnerSize({200, 600});
    view->scrollToTop();
    // The delegate is set only after scrolling to the top, so that this first movement is not
    // counted in calls.
    view->setDelegate(this);
    scene->addChild(view);
    int clicks = 0;
    std::vector<TouchPhase> phases;
    Button* button = Button::create();
    button->setContentSize({200, 60});
    // This is a place in the content. With the offset of -400 the button appears around y = 100
    // and covers 70 to 130, where the fingers below are put down.
    button->setPosition({100, 500});
    button->onClick([&](Ref*) { ++clicks; });
    button->onTouch([&](Ref*, TouchPhase phase) { phases.push_back(phase); });
    view->addChild(button);

    EXPECT_EQ(view->getContentOffset(), Vec2(0, -400));
    // Nine points are still a tap: the button is clicked and the view does not move at all.
    drag({100, 100}, {100, 109});
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(view->getContentOffset(), Vec2(0, -400));

    phases.clear();
    finger(TouchPhase::Began, {100, 100});
    // Thirty points are a scroll movement. The view takes the touch away from the button, which
    // gets Cancelled in place of Moved, and follows the whole way from the start: -400 + 30 =
    // -370.
    finger(TouchPhase::Moved, {100, 130});
    EXPECT_EQ(phases, (std::vector{TouchPhase::Began, TouchPhase::Cancelled}));
    EXPECT_EQ(view->getContentOffset(), Vec2(0, -370));
    EXPECT_EQ(calls, 1);
    // The finger reports the same place for 20 more events, so its speed has dropped to nothing
    // when it is lifted.
    for (int i = 0; i < 20; ++i) finger(TouchPhase::Moved, {100, 130});
    finger(TouchPhase::Ended, {100, 130});
    step(5);
    EXPECT_EQ(view->getContentOffset(), Vec2(0, -370))
        << "a finger that rests before it is lifted does not make the view glide";
    EXPECT_EQ(clicks, 1);

    // The finger goes from 100 to 180 in moves of 20 points and is lifted without a rest, so it
    // still has speed.
    for (int y = 100; y < 200; y += 20) {
        finger(y == 100 ? TouchPhase::Began : TouchPhase::Moved, {100, static_cast<float>(y)});
    }
    finger(TouchPhase::Ended, {100, 180});
    float left = view->getContentOffset().y;
    step(10);
    EXPECT_GT(view->getContentOffset().y, left) << "a fling glides on";
    // Enough frames for the movement to end. The view must stop exactly at its limit, and the
    // button under the finger must not have been clicked.
    step(600);
    EXPECT_EQ(view->getContentOffset(), Vec2(0, 0)) << "and stops at the end";
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollTest, ScaledContentStaysUnderTheFinger) {
    Node* panel = Node::create();
    panel->setScale(0.5f);
    scene->addChild(panel);
    ScrollView* view = ScrollView::create({200, 200});
    view->setInnerSize({200, 600});
    panel->addChild(view);
    finger(TouchPhase::Began, {50, 80});
    finger(TouchPhase::Moved, {50, 30});
    // The panel halves everything in it, so 50 points on the screen are 100 points of the content.
    EXPECT_EQ(view->getContentOffset(), Vec2(0, -100));
}

TEST_F(ScrollTest, ASecondFingerTakesOverWhenTheFirstIsLifted) {
    ScrollView* view = ScrollView::create({200, 200});
    view->setInnerSize({200, 600});
    scene->addChild(view);
    // The fixture's finger is a single one. This sends a second finger with the number 1 and lets
    // a frame pass.
    auto second = [](TouchPhase phase, Vec2 place) {
        Input::touch(1, phase, place);
        step();
    };
    finger(TouchPhase::Began, {50, 190});
    second(TouchPhase::Began, {150, 190});
    finger(TouchPhase::Moved, {50, 150});
    second(TouchPhase::Moved, {150, 170});
    EXPECT_EQ(view->getContentOffset(), Vec2(0, -40)) << "one finger at a time";
    finger(TouchPhase::Ended, {50, 150});
    // The second finger takes over from its last place and not from where it was put down: 170 to
    // 110 adds -60 to the -40. Counting from 190 would make the content jump.
    second(TouchPhase::Moved, {150, 110});
    EXPECT_EQ(view->getContentOffset(), Vec2(0, -100));
    second(TouchPhase::Ended, {150, 110});
    step(600);
    // The view may glide after the last finger, so the offset is read only when it rests. If a
    // lifted finger were still remembered, the new one would have to wait and the view would not
    // move.
    const Vec2 rest = view->getContentOffset();
    finger(TouchPhase::Began, {50, 100});
    finger(TouchPhase::Moved, {50, 130});
    EXPECT_EQ(view->getContentOffset(), rest + Vec2(0, 30)) << "no old finger is left";
}

// The first tap has opened the lists. Another tap there must not click anything in them, but the player can
// drag them.
TEST_F(ScrollTest, ASwipeJustAfterATapOnlyScrolls) {
    struct Case {
        const char* what;
        Vec2 to;
        Vec2 pageMoves = {}, rowMoves = {};
        bool isCovered = false;
    };
    // The same tap and swipes are tried on a page that scrolls up and down and contains a row that
    // scrolls sideways. The direction of the swipe decides which of the two moves, and the other
    // one must stay.
    const Case cases[] = {
        {.what = "a tap", .to = {100, 100}},
        {.what = "a tap with a slight movement", .to = {100, 109}},
        {.what = "down", .to = {100, 60}, .pageMoves = {0, -40}},
        {.what = "to the left", .to = {60, 100}, .rowMoves = {-40, 0}},
        {.what = "on a button that covers the lists", .to = {100, 60}, .isCovered = true},
    };
    for (const Case& c : cases) {
        scene->removeAllChildren();
        // Lets the tap of the previous case be forgotten. Otherwise the tap on the new opener
        // could be ignored itself.
        step(40);
        Button* opener = Button::create();
        opener->setContentSize({400, 400});
        scene->addChild(opener);
        // This tap starts the time in which new buttons ignore a tap. The lists are created right
        // after it, with no waiting, so the next finger falls into that time.
        tap({100, 100});
        opener->removeFromParent();

        ScrollView* page = ScrollView::create({200, 200});
        page->setDirection(ScrollDirection::Vertical);
        page->setInnerSize({200, 600});
        // In the middle of its range, from -400 to 0, the page could move either way.
        page->setContentOffset({0, -200});
        scene->addChild(page);
        ScrollView* row = ScrollView::create({200, 600});
        row->setDirection(ScrollDirection::Horizontal);
        row->setInnerSize({600, 600});
        page->addChild(row);
        int touches = 0;
        Button* button = Button::create();
        // The button is placed at the origin of the row and is large enough to cover the whole
        // row, so each finger below starts on it.
        button->setContentSize({1200, 1200});
        button->onTouch([&](Ref*, TouchPhase) { ++touches; });
        row->addChild(button);
        if (c.isCovered) {
            Button* cover = Button::create();
            // Added last and to the scene itself, so it lies above both lists. It takes the touch
            // even though it ignores the tap, and nothing beneath may scroll.
            cover->setContentSize({400, 400});
            scene->addChild(cover);
        }
        const Vec2 start = page->getContentOffset();
        finger(TouchPhase::Began, {100, 100});
        // The finger reaches its goal in two moves. The lists must still follow the whole way: 40
        // points for a swipe from 100 to 60.
        finger(TouchPhase::Moved, ((Vec2(100, 100) + c.to) * 0.5f));
        finger(TouchPhase::Moved, c.to);
        EXPECT_EQ(page->getContentOffset() - start, c.pageMoves) << c.what;
        EXPECT_EQ(row->getContentOffset(), c.rowMoves) << c.what;
        finger(TouchPhase::Ended, c.to);
        // The button must not notice the touch at all, not even its beginning, whether or not a
        // list has scrolled.
        EXPECT_EQ(touches, 0) << c.what;
    }
}

TEST_F(ScrollTest, TheWheelScrollsTheViewUnderTheMouse) {
    ScrollView* view = ScrollView::create({200, 200});
    view->setDirection(ScrollDirection::Vertical);
    view->setInnerSize({200, 600});
    view->scrollToTop();
    scene->addChild(view);
    auto turn = [](Vec2 place, float points) {
        Input::wheel(place, points);
        step();
    };
    // The second turn comes one frame after the first, while the view may still be moving, and
    // adds to it: -400 + 90 + 60 = -250. The third is outside the view and has no effect.
    turn({100, 100}, -90);
    turn({100, 100}, -60);
    turn({300, 100}, -60);
    step(30);
    EXPECT_EQ(view->getContentOffset(), Vec2(0, -250)) << "two notches add up";
    turn({100, 100}, 900);
    step(30);
    // Turning too far stops at the top.
    EXPECT_EQ(view->getContentOffset(), Vec2(0, -400));

    int clicks = 0;
    Button* cover = Button::create();
    cover->setContentSize({400, 400});
    cover->onClick([&](Ref*) { ++clicks; });
    scene->addChild(cover);
    // The button lies above the view, so it keeps the wheel from it but is not clicked by it.
    turn({100, 100}, -90);
    step(30);
    EXPECT_EQ(view->getContentOffset(), Vec2(0, -400)) << "the wheel does not scroll a view that is covered";
    EXPECT_EQ(clicks, 0);
}

TEST_F(ScrollTest, OffsetsAreLimitedToTheContent) {
    ScrollView* view = ScrollView::create({100, 100}, Node::create());
    view->setDirection(ScrollDirection::Horizontal);
    view->setInnerSize({300, 80});
    view->setDelegate(this);
    scene->addChild(view);
    view->setContentOffset({-500, 7});
    // The content is 300 wide and the view 100, so x stays between -200 and 0. The 7 is dropped
    // because this view scrolls only sideways.
    EXPECT_EQ(view->getContentOffset(), Vec2(-200, 0));
    EXPECT_EQ(calls, 1) << "the delegate is called at once";
    view->setContentOffset({0, 0}, true);
    // An animated change does not show until frames pass: after 5 it is on its way, and after 60
    // more it has arrived.
    EXPECT_EQ(view->getContentOffset(), Vec2(-200, 0));
    step(5);
    EXPECT_GT(view->getContentOffset().x, -200);
    EXPECT_LT(view->getContentOffset().x, 0);
    step(60);
    EXPECT_EQ(view->getContentOffset(), Vec2(0, 0));
    view->setInnerSize({0, 80});
    drag({50, 50}, {10, 50});
    EXPECT_EQ(view->getContentOffset(), Vec2(0, 0)) << "nothing to scroll";
}

// A data source for cells of 50 points. It records which cells were requested and touched.
struct TableTest : UiTest, TableViewDataSource, TableViewDelegate {
    int numberOfCellsInTableView(TableView*) override { return count; }
    Size cellSizeForTable(TableView*) override { return {50, 50}; }
    TableViewCell* tableCellAtIndex(TableView* table, int index) override {
        asked.push_back(index);
        // Calls a copy, because the function may clear whileAsked while it runs, which would
        // destroy it in the middle of the call.
        if (auto act = whileAsked) act();
        // Gives a cell that has scrolled out of view, or null if there is none to use again.
        TableViewCell* cell = table->dequeueCell();
        if (cell) {
            ++reused;
        } else {
            cell = TableViewCell::create();
        }
        // The index must be known before the cell is returned, for a new cell as well as for one
        // that is used again.
        EXPECT_EQ(cell->getIdx(), index);
        return cell;
    }
    void tableCellTouched(TableView*, TableViewCell* cell) override { touched.push_back(cell->getIdx()); }
    void scrollViewDidScroll(ScrollView*) override { ++scrolls; }

    // Creates a table but leaves it empty: the tests fill it with a step or with reloadData. As it
    // expects that nothing has been requested yet, a test that adds a second table has to clear
    // the list first.
    TableView* addTable(Size view, ScrollDirection direction, bool topDown = true) {
        TableView* table = TableView::create(this, view);
        EXPECT_TRUE(asked.empty()) << "no cells are created before direction and order are set";
        table->setDirection(direction);
        table->setTopDown(topDown);
        table->setDelegate(this);
        scene->addChild(table);
        return table;
    }

    int count = 10, reused = 0, scrolls = 0;
    std::vector<int> asked, touched;
    std::function<void()> whileAsked;
};

TEST_F(TableTest, OnlyVisibleCellsExist) {
    TableView* table = addTable({120, 50}, ScrollDirection::Horizontal);
    step();
    // A width of 120 shows two whole cells and a part of the third.
    EXPECT_EQ(asked, (std::vector{0, 1, 2}));
    EXPECT_EQ(table->cellAtIndex(2)->getPosition(), Vec2(100, 0));
    // The view now shows the points from 60 to 180. Cell 0 ends at 50, so it is taken away and
    // used again as cell 3. This happens within the call, without a frame.
    table->setContentOffset({-60, 0});
    EXPECT_EQ(scrolls, 1);
    EXPECT_EQ(asked, (std::vector{0, 1, 2, 3}));
    EXPECT_EQ(reused, 1);
    EXPECT_FALSE(table->cellAtIndex(0));
    table->setContentOffset({-9999, 0});
    // Ten cells are 500 points wide, so the limit is 120 - 500 = -380. Cells 7 to 9 are in view
    // then.
    EXPECT_EQ(table->getContentOffset(), Vec2(-380, 0));
    EXPECT_TRUE(table->cellAtIndex(9));
    EXPECT_LE(table->getContainer()->getChildren().size(), 3u);
}

TEST_F(TableTest, ATopDownTableStartsAtTheTop) {
    TableView* table = addTable({50, 120}, ScrollDirection::Vertical);
    table->reloadData();
    EXPECT_EQ(asked, (std::vector{0, 1, 2}));
    // The first cell is at the upper end of the content, so the start is 120 - 500 and not 0. At
    // the offset 0 the last cell stands at the lower edge.
    EXPECT_EQ(table->getContentOffset(), Vec2(0, -380));
    EXPECT_EQ(table->cellAtIndex(0)->convertToWorldSpace({0, 50}), Vec2(0, 120));
    table->setContentOffset({0, 0});
    EXPECT_TRUE(table->cellAtIndex(9));
    EXPECT_EQ(table->cellAtIndex(9)->convertToWorldSpace({}), Vec2(0, 0));

    count = 2;  // content that is shorter than the view stays at the top
    table->reloadData();
    EXPECT_EQ(table->cellAtIndex(0)->convertToWorldSpace({0, 50}), Vec2(0, 120));
    // The two cells take 100 of 120 points. An offset of 0 would leave the gap at the top, so the
    // table has to correct it and keep the gap below.
    table->setContentOffset({0, 0});
    EXPECT_EQ(table->cellAtIndex(0)->convertToWorldSpace({0, 50}), Vec2(0, 120));
}

TEST_F(TableTest, ReloadingKeepsTheScrollPosition) {
    for (auto direction : {ScrollDirection::Horizontal, ScrollDirection::Vertical}) {
        bool across = direction == ScrollDirection::Horizontal;
        count = 10;
        asked.clear();
        TableView* table = addTable({100, 100}, direction);
        table->reloadData();
        // Scrolls 75 points away from the first cell in both directions. For the vertical table
        // the start is 100 - 500 = -400.
        table->setContentOffset(across ? Vec2(-75, 0) : Vec2(0, -400 + 75));
        // Measures how far a cell begins from the edge where the list starts. Vertically this is
        // the top: the view is 100 high and the cell 50, so it is 100 - (y + 50) = 50 - y.
        auto start = [&](int i) {
            Vec2 place = table->cellAtIndex(i)->convertToWorldSpace({});
            return across ? place.x : 50 - place.y;
        };
        EXPECT_EQ(start(2), 25);
        // Ten more cells make the vertical content 500 points higher. Its offset has to change
        // from -325 to -825 to keep cell 2 in place, while the horizontal offset can stay.
        count = 20;
        table->reloadData();
        EXPECT_EQ(start(2), 25);
        // Three cells are 150 points long and allow only 50 points of scrolling, so cell 2 begins
        // at 100 - 50.
        count = 3;
        table->reloadData();
        EXPECT_EQ(start(2), 50) << "the offset is limited to the new content";
        table->setViewSize(across ? Size(60, 100) : Size(100, 60));
        EXPECT_FALSE(table->cellAtIndex(0));
        count = 0;
        table->reloadData();
        EXPECT_TRUE(table->getContainer()->getChildren().empty());
        scene->removeAllChildren();
    }
}

TEST_F(TableTest, ReloadingDoesNotStopAScrollMovement) {
    count = 100;
    TableView* table = addTable({100, 100}, ScrollDirection::Vertical);
    step();
    table->setContentOffset({0, -4000}, true);
    step(2);
    // The reload falls into the middle of the animated movement. Both its current place and its
    // goal have to shift by 2 * 50 points, as the new cells lie below.
    count = 102;
    table->reloadData();
    step(60);
    EXPECT_EQ(table->getContentOffset(), Vec2(0, -4100)) << "the same cell, with two more below it";
    for (int y = 20; y < 90; y += 20) finger(y == 20 ? TouchPhase::Began : TouchPhase::Moved, {50, float(y)});
    finger(TouchPhase::Ended, {50, 80});
    // The same for a fling: the reload comes after the finger is lifted and must not take the
    // speed away.
    table->reloadData();
    const float left = table->getContentOffset().y;
    step(10);
    EXPECT_GT(table->getContentOffset().y, left + 20) << "a fling glides on";
}

TEST_F(TableTest, AReloadRequestedByTheDataSourceFollowsLater) {
    TableView* table = addTable({50, 100}, ScrollDirection::Vertical);
    whileAsked = [&] {
        // Clears itself first, so that the requests of the second reload do not start another one
        // without end. From here on, the function runs only as the copy made by tableCellAtIndex.
        whileAsked = nullptr;
        count = 1;
        // This call comes while the table is still asking for its cells. It must not change them
        // under the running reload, so its effect is checked only after a frame.
        table->reloadData();
    };
    table->reloadData();
    step();
    EXPECT_TRUE(table->cellAtIndex(0));
    EXPECT_FALSE(table->cellAtIndex(1)) << "there is only one cell now";
}

// For example, a reply from the server can remove elements from a list that is being displayed.
TEST_F(TableTest, RemovedCellsAreNeitherRequestedNorTouched) {
    TableView* table = addTable({120, 50}, ScrollDirection::Horizontal);
    step();
    asked.clear();
    // The count changes without a reload, so the table has to ask for it again when it scrolls.
    // The two cells left fit into the view, and instead of cells at the offset -200 it shows cells
    // 0 and 1.
    count = 2;
    table->setContentOffset({-200, 0});
    EXPECT_EQ(asked, (std::vector{0, 1}));
    count = 1;
    // Presses and lifts at the same place, on cell 1, which is still displayed but is no longer in
    // the data. The touch must not be reported, and the cell must go.
    drag({75, 25}, {75, 25});
    EXPECT_EQ(touched, std::vector<int>{});
    EXPECT_FALSE(table->cellAtIndex(1));
    drag({25, 25}, {25, 25});
    EXPECT_EQ(touched, std::vector{0});
}

TEST_F(TableTest, ATapSelectsACellUnlessTheTableScrolled) {
    TableView* table = addTable({100, 50}, ScrollDirection::Horizontal);
    step();
    tap({60, 20});
    EXPECT_EQ(touched, (std::vector{1}));
    drag({60, 20}, {30, 20});
    EXPECT_EQ(touched, (std::vector{1}));
    // Lets any gliding end before the offset is set back, or the following places would be on
    // other cells.
    step(300);
    table->setContentOffset({0, 0});
    drag({20, 4}, {20, 46});
    EXPECT_EQ(touched, (std::vector{1})) << "a swipe in the other direction is not a tap";
    // Without scrolling, even a movement of 40 points counts as a tap. Both ends of it lie on cell
    // 1, which covers 50 to 100.
    table->setScrollEnabled(false);
    drag({95, 20}, {55, 20});
    EXPECT_EQ(table->getContentOffset(), Vec2(0, 0));
    EXPECT_EQ(touched, (std::vector{1, 1}));
    // Cell 2 would begin at x = 100, but the view ends there.
    tap({120, 20});
    EXPECT_EQ(touched.size(), 2u) << "the tap was outside the view";
    table->setTouchEnabled(false);
    tap({20, 20});
    EXPECT_EQ(touched.size(), 2u);

    table->setTouchEnabled(true);
    table->setScrollEnabled(true);
    step(40);  // otherwise the next touch would be ignored as a second tap
    // A quick swipe that is lifted while moving, so that the table still glides when the next tap
    // comes two frames later.
    for (float x : {95.0f, 75.0f, 55.0f}) finger(x == 95 ? TouchPhase::Began : TouchPhase::Moved, {x, 20});
    finger(TouchPhase::Ended, {55, 20});
    step(2);
    tap({60, 20});
    const Vec2 stoppedAt = table->getContentOffset();
    step(10);
    EXPECT_EQ(table->getContentOffset(), stoppedAt) << "a tap stops the gliding table";
    EXPECT_EQ(touched.size(), 2u) << "and selects nothing";
    // The table rests now, so the same tap selects a cell again.
    tap({60, 20});
    EXPECT_EQ(touched.size(), 3u);
}

TEST_F(TableTest, AButtonInACellMayReloadOrRemoveTheTable) {
    // Holds a reference of its own, which the second button's handler gives up while it runs.
    RefPtr<TableView> table = addTable({100, 50}, ScrollDirection::Horizontal);
    step();
    auto addButton = [&](std::function<void()> act) {
        Button* button = Button::create();
        button->setContentSize({50, 50});
        button->setAnchorPoint({});
        button->onClick([act](Ref*) { act(); });
        table->cellAtIndex(0)->addChild(button);
    };
    addButton([&] {
        // The reload may exchange the cells during the click, and the next line deletes the button
        // whose handler is running. Both must wait until the handler has returned. Removing the
        // children also makes room for the second button.
        table->reloadData();
        table->cellAtIndex(0)->removeAllChildren();
    });
    tap({20, 20});
    EXPECT_TRUE(touched.empty()) << "the button has swallowed the touch";
    step(40);  // otherwise the next tap would be ignored as a second tap
    addButton([&] {
        // Takes the table out of the scene and then drops the test's own reference, while the
        // table's child is still handling a touch. The table has to stay alive until that is over.
        table->removeFromParent();
        table = nullptr;
    });
    tap({20, 20});
    EXPECT_TRUE(scene->getChildren().empty());
}

}  // namespace
