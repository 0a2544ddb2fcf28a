#include "engine/ui/TableView.h"

#include <algorithm>

#include "engine/scene/Director.h"

namespace engine {
namespace {

int askedIndex = -1;  // of the cell that a table is asking for now

}  // namespace

TableViewCell::TableViewCell() : index(askedIndex) {}

TableView* TableView::create(TableViewDataSource* source, Size view) {
    TableView* table = make<TableView>();
    table->setDataSource(source);
    table->setContentSize(view);
    if (source) source->numberOfCellsInTableView(table);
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
    becomeStale();
}

void TableView::setTopDown(bool on) {
    if (on == topDown) return;
    topDown = on;
    becomeStale();
}

void TableView::setContentSize(Size size) {
    if (size == getContentSize()) return;
    ScrollView::setContentSize(size);
    if (stale) return;
    getContainer()->setContentSize(isHorizontal() ? Size(length(), size.height) : Size(size.width, length()));
    fill();
}

void TableView::setContentOffset(Vec2 offset, bool animated) {
    settle();  // the offset is kept within the cells
    ScrollView::setContentOffset(offset, animated);
}

// --- Where the cells lie: distances count from the start of the first cell.

float TableView::viewLength() const {
    return isHorizontal() ? getContentSize().width : getContentSize().height;
}

float TableView::getDistance() const {
    Vec2 offset = getContentOffset();
    if (isHorizontal()) return -offset.x;
    return topDown ? length() - viewLength() + offset.y : -offset.y;
}

Vec2 TableView::offsetAt(float distance) const {
    if (isHorizontal()) return {-distance, 0};
    return {0, topDown ? distance - length() + viewLength() : -distance};
}

int TableView::indexAt(float distance) const {
    return static_cast<int>(std::upper_bound(ends.begin(), ends.end(), distance) - ends.begin());
}

int TableView::indexUnder(Vec2 screenPoint) const {
    Vec2 place = getContainer()->convertToNodeSpace(screenPoint);
    float distance = isHorizontal() ? place.x : topDown ? length() - place.y : place.y;
    return distance < 0 ? -1 : indexAt(distance);
}

// --- Cells

void TableView::measure() {
    ends.clear();
    int count = source ? source->numberOfCellsInTableView(this) : 0;
    float end = 0;
    for (int i = 0; i < count; ++i) {
        Size size = source->tableCellSizeForIndex(this, i);
        end += std::max(0.0f, isHorizontal() ? size.width : size.height);
        ends.push_back(end);
    }
    Size view = getContentSize();
    getContainer()->setContentSize(isHorizontal() ? Size(end, view.height) : Size(view.width, end));
}

void TableView::reloadData() {
    if (busy) return becomeStale();  // asked for while the cells are coming: once more, after them
    RefPtr<TableView> alive(this);
    float distance = ends.empty() ? 0 : getDistance();
    stale = false;
    busy = true;
    while (!used.empty()) store(used.back());
    measure();
    busy = false;
    shiftTo(offsetAt(distance));
    fill();
}

void TableView::becomeStale() {
    stale = true;
    if (!isRunning()) return;
    Director::getInstance()->runBeforeDrawing([table = WeakPtr(this)] {
        if (table && table->isRunning()) table->settle();
    });
}

void TableView::onEnter() {
    ScrollView::onEnter();
    if (stale) becomeStale();
}

// What changed since the cells were placed is made good before anybody can see it.
void TableView::settle() {
    if (stale) reloadData();
}

bool TableView::isOutdated() {
    const int count = source ? source->numberOfCellsInTableView(this) : 0;
    return count != static_cast<int>(ends.size());
}

void TableView::fill() {
    if (busy || stale) return;
    if (isOutdated()) return reloadData();
    busy = true;
    RefPtr<TableView> alive(this);
    float low = getDistance(), high = low + viewLength();
    auto inView = [&](int i) {
        return i < static_cast<int>(ends.size()) && startOf(i) < high && ends[static_cast<size_t>(i)] > low;
    };
    for (TableViewCell* cell : RefVector<TableViewCell>(used)) {
        if (!inView(cell->index)) store(cell);
    }
    for (int i = indexAt(std::max(0.0f, low)); inView(i); ++i) {
        if (!cellAtIndex(i)) show(i);
    }
    while (waiting.size() > used.size() + 4) waiting.erase(0);
    busy = false;
}

void TableView::show(int index) {
    int outer = std::exchange(askedIndex, index);
    RefPtr<TableViewCell> cell = source ? source->tableCellAtIndex(this, index) : nullptr;
    askedIndex = outer;
    if (!cell) return;
    cell->index = index;
    float start = startOf(index), end = ends[static_cast<size_t>(index)];
    cell->setPosition(isHorizontal() ? Vec2(start, 0) : Vec2(0, topDown ? length() - end : start));
    used.pushBack(cell);
    if (cell->getParent() != getContainer()) getContainer()->addChild(cell, 0, cell->getTag());
}

// Its actions wait with it, so that a cell that comes back goes on where it was.
void TableView::store(TableViewCell* cell) {
    RefPtr<TableViewCell> kept(cell);
    used.eraseObject(cell);
    waiting.pushBack(cell);
    cell->removeFromParent(false);
}

TableViewCell* TableView::dequeueCell() {
    if (waiting.empty()) return nullptr;
    TableViewCell* cell = waiting.front();
    cell->retain();
    cell->autorelease();
    waiting.erase(0);
    cell->index = askedIndex;
    return cell;
}

TableViewCell* TableView::cellAtIndex(int index) const {
    for (TableViewCell* cell : used) {
        if (cell->index == index) return cell;
    }
    return nullptr;
}

// --- Events

void TableView::offsetChanged() {
    if (busy || stale) return;
    fill();
    ScrollView::offsetChanged();
}

void TableView::tapped(Touch* touch) {
    if (isOutdated()) return reloadData();
    int index = indexUnder(touch->getLocation());
    RefPtr<TableViewCell> cell = cellAtIndex(index);
    if (!cell || indexUnder(touch->getStartLocation()) != index) return;
    if (cellDelegate) cellDelegate->tableCellTouched(this, cell);
    if (cellDelegate && isRunning()) cellDelegate->tableCellTouchedByPoint(this, cell, touch);
}

void TableView::animate(float seconds) {
    settle();
    ScrollView::animate(seconds);
}

}  // namespace engine
