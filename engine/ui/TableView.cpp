// A list that only creates the cells that are visible.
//
// `reloadData` measures all cells and then calls `showVisibleCells`, which also runs whenever the list is
// scrolled. It puts aside the cells that have left the view, and asks the data source for the new ones. The
// data source can reuse the cells that were put aside. If the number of cells has changed, `showVisibleCells`
// calls `reloadData` to measure all cells again.
//
// While `needsReload` is true, the cells do not match the data, so nothing may use them. While `isUpdating`
// is true, the data source is being asked for cells. It may call functions of the table in the meantime,
// which must not create the cells a second time.
#include "engine/ui/TableView.h"

#include <algorithm>

#include "engine/scene/Director.h"

namespace engine {
namespace {

// The index of the cell that a data source is creating at the moment. New and reused cells have this index
// from the start, because the source may ask a cell for its index before it has returned the cell.
int requestedIndex = -1;
constexpr size_t spareCells = 4;  // how many unused cells are kept, in addition to one for each visible cell

// Changes a variable for as long as this object exists.
template <class T>
class TemporaryValue {
public:
    TemporaryValue(T& variable, T value) : variable(variable), oldValue(variable) { variable = value; }
    ~TemporaryValue() { variable = oldValue; }
    TemporaryValue(const TemporaryValue&) = delete;
    TemporaryValue& operator=(const TemporaryValue&) = delete;

private:
    T& variable;
    T oldValue;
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
    const float fromLowerLeft = isHorizontal() ? point.x : point.y;
    const bool startsAtTop = isTopDown && !isHorizontal();
    const float position = startsAtTop ? contentLength() - fromLowerLeft : fromLowerLeft;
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
    if (isUpdating) return reloadLater();  // the data source has called this function during an update
    const RefPtr<TableView> alive(this);   // the data source may remove this table
    const float scrollPosition = cellEnds.empty() ? 0 : getScrollPosition();
    needsReload = false;
    {
        const TemporaryValue guard(isUpdating, true);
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

// Asks for the number of cells. The data source may change its data in this call.
bool TableView::hasOtherNumberOfCells() {
    const int count = source ? source->numberOfCellsInTableView(this) : 0;
    return count != static_cast<int>(cellEnds.size());
}

void TableView::showVisibleCells() {
    if (isUpdating || needsReload) return;
    if (hasOtherNumberOfCells()) return reloadData();  // `reloadData` calls this function again
    const RefPtr<TableView> alive(this);               // the data source may remove this table
    const TemporaryValue guard(isUpdating, true);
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
    RefPtr<TableViewCell> cell;
    {
        const TemporaryValue guard(requestedIndex, index);
        if (source) cell = source->tableCellAtIndex(this, index);
    }
    if (!cell) return;
    cell->index = index;
    const float bottom = isTopDown ? contentLength() - endOf(index) : startOf(index);
    cell->setPosition(isHorizontal() ? Vec2(startOf(index), 0) : Vec2(0, bottom));
    shownCells.pushBack(cell);
    if (cell->getParent() != getContainer()) getContainer()->addChild(cell);
}

void TableView::putAside(TableViewCell* cell) {
    const RefPtr<TableViewCell> alive(cell);
    shownCells.eraseObject(cell);
    unusedCells.pushBack(cell);
    cell->removeFromParent(false);  // its actions continue when the cell is shown again
}

TableViewCell* TableView::dequeueCell() {
    if (unusedCells.empty()) return nullptr;
    TableViewCell* cell = unusedCells.front();
    cell->retain();
    cell->autorelease();  // keeps the cell alive until the caller has added it to a node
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
    if (hasOtherNumberOfCells()) return reloadData();  // the tapped cell may not exist any more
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
