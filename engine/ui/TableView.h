#pragma once

#include <vector>

#include "engine/ui/ScrollView.h"

namespace engine {

class TableView;

class TableViewCell : public Node {
public:
    static TableViewCell* create() { return make<TableViewCell>(); }
    TableViewCell();  // inside `tableCellAtIndex` it has the asked index already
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

// A scroll view of cells, of which only those in view exist. Cells that leave wait, with their children,
// to be taken by `dequeueCell`. A source whose number of cells has changed without a word is read anew before
// another cell is asked for or touched.
//
// Created, it only asks how many cells there are: direction and filling order are set afterwards. The
// cells come before it is drawn, or with the first `reloadData`.
class TableView : public ScrollView {
public:
    static TableView* create(TableViewDataSource*, Size view);
    TableView();

    void setDataSource(TableViewDataSource* data) { source = data; }
    void setDelegate(TableViewDelegate*);
    void setDirection(ScrollDirection value) override;
    void setTopDown(bool on);  // vertical: the first cell at the top
    void setContentSize(Size size) override;
    void setContentOffset(Vec2 offset, bool animated = false) override;

    void reloadData();  // keeps the distance from the start, and what moves
    TableViewCell* dequeueCell();
    TableViewCell* cellAtIndex(int index) const;  // null when it is not in view

    void onEnter() override;

protected:
    void offsetChanged() override;
    void tapped(Touch*) override;
    void animate(float seconds) override;

private:
    bool isHorizontal() const { return getDirection() == ScrollDirection::Horizontal; }
    float viewLength() const;
    float length() const { return ends.empty() ? 0 : ends.back(); }
    float startOf(int index) const { return index > 0 ? ends[static_cast<size_t>(index - 1)] : 0; }
    int indexAt(float distance) const;  // of the cell that lies there, counted from the start
    int indexUnder(Vec2 screenPoint) const;
    float getDistance() const;  // from the start to the view
    Vec2 offsetAt(float distance) const;

    void becomeStale();
    void settle();
    bool isOutdated();
    void measure();
    void fill();
    void show(int index);
    void store(TableViewCell* cell);

    Delegate<TableViewDataSource> source;
    Delegate<TableViewDelegate> cellDelegate;
    std::vector<float> ends;  // where each cell ends, counted from the start
    RefVector<TableViewCell> used, waiting;
    bool topDown = false, stale = true, busy = false;
};

}  // namespace engine
