// A list that only creates the cells that are visible.
//
// `reloadData` measures all cells and then calls `showVisibleCells`, which also runs whenever the list is
// scrolled. It puts cells aside that have left the view, and asks the data source for the new ones. The data
// source can use the cells that were put aside.
#include "engine/ui/TableView.h"

#include <algorithm>

#include "engine/scene/Director.h"

namespace engine {
namespace {

// The index of the cell that a data source is creating at the moment. The source may ask the new cell for its
// index before it has returned the cell.
int requestedIndex = -1;
constexpr size_t spareCells = 4;  // how many unused cells are kept, in addition to one for each visible cell

// Sets a flag for as long as this object exists.
class FlagGuard {
public:
    explicit FlagGuard(bool& flag) : flag(flag) { flag = true; }
    ~FlagGuard() { flag = false; }
    FlagGuard(const FlagGuard&) = delete;
    FlagGuard& operator=(const FlagGuard&) = delete;

private:
    bool& flag;
};

}  // namespace

TableViewCell::TableViewCell() : index(requestedIndex) {}

TableView* TableView::create(TableViewDataSource* source, Size view) {
    TableView* table = make<TableView>();
    table->setDataSource(source);
    table->setContentSize(view);
    if (source) source->numberOfCellsInTableView(table);  // data sources may prepare their data in this call
    return table;
}

TableView::TableView() {
    ScrollView::setDirection(ScrollDirection::Vertical);
}

void TableView::setDelegate(TableViewDelegate* listener) {
    ScrollView::setDelegate(listener);
    cellDelegate = listener;
}

void TableView::setDirection(ScrollDirection value) {
    if (value == getDirection()) return;
    ScrollView::setDirection(value);
    reloadLater();
}

void TableView::setTopDown(bool on) {
    if (on == isTopDown) return;
    isTopDown = on;
    reloadLater();
}

void TableView::setContentSize(Size size) {
    if (size == getContentSize()) return;
    ScrollView::setContentSize(size);
    if (needsReload) return;
    fitContainerToCells();
    showVisibleCells();
}

void TableView::setContentOffset(Vec2 offset, bool animated) {
    reloadIfNeeded();  // because the offset is limited by the size of the content
    ScrollView::setContentOffset(offset, animated);
}

// --- Positions. A scroll position is the distance from the start of the first cell to the start of the view.
// An offset is the position of the content in the view, where y points up.

float TableView::viewLength() const {
    return isHorizontal() ? getContentSize().width : getContentSize().height;
}

float TableView::getScrollPosition() const {
    const Vec2 offset = getContentOffset();
    if (isHorizontal()) return -offset.x;
    return isTopDown ? contentLength() - viewLength() + offset.y : -offset.y;
}

Vec2 TableView::offsetFor(float scrollPosition) const {
    if (isHorizontal()) return {-scrollPosition, 0};
    return {0, isTopDown ? scrollPosition - contentLength() + viewLength() : -scrollPosition};
}

int TableView::indexAt(float position) const {
    return static_cast<int>(std::upper_bound(cellEnds.begin(), cellEnds.end(), position) - cellEnds.begin());
}

int TableView::indexUnder(Vec2 screenPoint) const {
    const Vec2 point = getContainer()->convertToNodeSpace(screenPoint);
    const float position = isHorizontal() ? point.x : isTopDown ? contentLength() - point.y : point.y;
    return position < 0 ? -1 : indexAt(position);
}

// --- Cells

void TableView::measureCells() {
    cellEnds.clear();
    int count = source ? source->numberOfCellsInTableView(this) : 0;
    float end = 0;
    for (int i = 0; i < count; ++i) {
        Size size = source->tableCellSizeForIndex(this, i);
        end += std::max(0.0f, isHorizontal() ? size.width : size.height);
        cellEnds.push_back(end);
    }
    fitContainerToCells();
}

void TableView::fitContainerToCells() {
    const Size view = getContentSize();
    getContainer()->setContentSize(isHorizontal() ? Size(contentLength(), view.height)
                                                  : Size(view.width, contentLength()));
}

void TableView::reloadData() {
    if (isUpdating) return reloadLater();  // called by the data source: reload again after this update
    RefPtr<TableView> alive(this);
    const float scrollPosition = cellEnds.empty() ? 0 : getScrollPosition();
    needsReload = false;
    {
        const FlagGuard guard(isUpdating);
        while (!shownCells.empty()) putAside(shownCells.back());
        measureCells();
    }
    shiftTo(offsetFor(scrollPosition));
    showVisibleCells();  // `shiftTo` does this only if the offset changes
}

// Reloads the cells before the next frame is drawn.
void TableView::reloadLater() {
    needsReload = true;
    if (!isRunning()) return;
    Director::getInstance()->runBeforeDrawing([table = WeakPtr(this)] {
        if (table && table->isRunning()) table->reloadIfNeeded();
    });
}

void TableView::onEnter() {
    ScrollView::onEnter();
    if (needsReload) reloadLater();
}

void TableView::reloadIfNeeded() {
    if (needsReload) reloadData();
}

bool TableView::hasOtherNumberOfCells() {
    const int count = source ? source->numberOfCellsInTableView(this) : 0;
    return count != static_cast<int>(cellEnds.size());
}

void TableView::showVisibleCells() {
    if (isUpdating || needsReload) return;
    if (hasOtherNumberOfCells()) return reloadData();
    const RefPtr<TableView> alive(this);
    const FlagGuard guard(isUpdating);
    const float viewStart = getScrollPosition(), viewEnd = viewStart + viewLength();
    auto isVisible = [&](int i) {
        return i < static_cast<int>(cellEnds.size()) && startOf(i) < viewEnd && endOf(i) > viewStart;
    };
    for (TableViewCell* cell : RefVector<TableViewCell>(shownCells)) {
        if (!isVisible(cell->index)) putAside(cell);
    }
    for (int i = indexAt(std::max(0.0f, viewStart)); isVisible(i); ++i) {
        if (!cellAtIndex(i)) showCell(i);
    }
    while (unusedCells.size() > shownCells.size() + spareCells) unusedCells.erase(0);
}

void TableView::showCell(int index) {
    const int outerIndex = requestedIndex;  // the data source may update another table
    requestedIndex = index;
    RefPtr<TableViewCell> cell = source ? source->tableCellAtIndex(this, index) : nullptr;
    requestedIndex = outerIndex;
    if (!cell) return;
    cell->index = index;
    const float start = startOf(index), end = endOf(index);
    cell->setPosition(isHorizontal() ? Vec2(start, 0) : Vec2(0, isTopDown ? contentLength() - end : start));
    shownCells.pushBack(cell);
    if (cell->getParent() != getContainer()) getContainer()->addChild(cell, 0, cell->getTag());
}

void TableView::putAside(TableViewCell* cell) {
    RefPtr<TableViewCell> kept(cell);
    shownCells.eraseObject(cell);
    unusedCells.pushBack(cell);
    cell->removeFromParent(false);  // its actions continue when the cell is shown again
}

TableViewCell* TableView::dequeueCell() {
    if (unusedCells.empty()) return nullptr;
    TableViewCell* cell = unusedCells.front();
    cell->retain();
    cell->autorelease();  // the caller receives a plain pointer, so the cell must survive the next line
    unusedCells.erase(0);
    cell->index = requestedIndex;
    return cell;
}

TableViewCell* TableView::cellAtIndex(int index) const {
    for (TableViewCell* cell : shownCells) {
        if (cell->index == index) return cell;
    }
    return nullptr;
}

// --- Events

void TableView::offsetChanged() {
    if (isUpdating || needsReload) return;  // the delegate may ask for cells that do not exist yet
    showVisibleCells();
    ScrollView::offsetChanged();
}

void TableView::tapped(Touch* touch) {
    if (hasOtherNumberOfCells()) return reloadData();  // the player may have meant a cell that is gone
    int index = indexUnder(touch->getLocation());
    RefPtr<TableViewCell> cell = cellAtIndex(index);
    if (!cell || indexUnder(touch->getStartLocation()) != index) return;
    if (cellDelegate) cellDelegate->tableCellTouched(this, cell);
    const bool wasRemoved = !isRunning();  // the first call may have closed the screen
    if (cellDelegate && !wasRemoved) cellDelegate->tableCellTouchedByPoint(this, cell, touch);
}

void TableView::animate(float seconds) {
    reloadIfNeeded();  // the movement depends on the size of the content
    ScrollView::animate(seconds);
}

}  // namespace engine
