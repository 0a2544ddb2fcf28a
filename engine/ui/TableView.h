#pragma once

#include <vector>

#include "engine/ui/ScrollView.h"

namespace engine {

class TableView;

class TableViewCell : public Node {
public:
    static TableViewCell* create() { return make<TableViewCell>(); }
    // A cell that is created inside `tableCellAtIndex` has the requested index from the start.
    TableViewCell();
    int getIdx() const { return index; }

private:
    friend class TableView;
    int index = -1;
};

class TableViewDataSource {
public:
    virtual ~TableViewDataSource() = default;
    virtual int numberOfCellsInTableView(TableView*) = 0;
    virtual Size cellSizeForTable(TableView*) { return {}; }
    virtual Size tableCellSizeForIndex(TableView* table, int) { return cellSizeForTable(table); }
    virtual TableViewCell* tableCellAtIndex(TableView*, int index) = 0;
};

class TableViewDelegate : public ScrollViewDelegate {
public:
    virtual void tableCellTouched(TableView*, TableViewCell*) {}
    virtual void tableCellTouchedByPoint(TableView*, TableViewCell*, Touch*) {}
};

// A scrollable list of cells. Only the cells that are visible exist.
//
// The data source creates the cells. When a cell leaves the view, it is kept with all its children, and
// `dequeueCell` returns it for another row. If the number of cells changes without a call to `reloadData`,
// the table reloads itself before it requests another cell or reports a tap.
//
// `create` only asks for the number of cells, so you can still set the direction and the order. The cells are
// created before the table is first drawn, or when `reloadData` is called.
class TableView : public ScrollView {
public:
    static TableView* create(TableViewDataSource*, Size view);
    TableView();

    void setDataSource(TableViewDataSource* data) { source = data; }
    void setDelegate(TableViewDelegate*);
    void setDirection(ScrollDirection value) override;
    void setTopDown(bool on);  // for vertical tables: true puts the first cell at the top
    void setContentSize(Size size) override;
    void setContentOffset(Vec2 offset, bool animated = false) override;

    void reloadData();                            // keeps the scroll position; a scroll movement continues
    TableViewCell* dequeueCell();                 // null if there is no unused cell
    TableViewCell* cellAtIndex(int index) const;  // null if the cell is not visible

    void onEnter() override;

protected:
    void offsetChanged() override;
    void tapped(Touch*) override;
    void animate(float seconds) override;

private:
    bool isHorizontal() const { return getDirection() == ScrollDirection::Horizontal; }

    // --- Scroll positions. They are distances from the start of the first cell, in the direction of
    // scrolling.
    float viewLength() const;
    float contentLength() const { return cellEnds.empty() ? 0 : cellEnds.back(); }
    float startOf(int index) const { return index > 0 ? endOf(index - 1) : 0; }
    float endOf(int index) const { return cellEnds[static_cast<size_t>(index)]; }
    int indexAt(float position) const;
    int indexUnder(Vec2 screenPoint) const;
    float getScrollPosition() const;
    Vec2 offsetFor(float scrollPosition) const;

    // --- Cells
    void reloadLater();
    void reloadIfNeeded();
    bool hasOtherNumberOfCells();
    void measureCells();
    void fitContainerToCells();
    void showVisibleCells();
    void showCell(int index);
    void putAside(TableViewCell* cell);

    Delegate<TableViewDataSource> source;
    Delegate<TableViewDelegate> cellDelegate;
    std::vector<float> cellEnds;
    RefVector<TableViewCell> shownCells, unusedCells;
    bool isTopDown = false;
    // True if the cells do not match the data. They must not be used until `reloadData` has created them
    // again.
    bool needsReload = true;
    // The table is creating its cells right now. If the data source calls functions of the table in the
    // meantime, these must not create the cells a second time.
    bool isUpdating = false;
};

}  // namespace engine
