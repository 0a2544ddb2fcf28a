#pragma once

#include <vector>

#include "engine/ui/ScrollView.h"

namespace engine {

class TableView;

class TableViewCell : public Node {
public:
    static TableViewCell* create();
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
// to be taken by `dequeueCell`.
class TableView : public ScrollView {
public:
    static TableView* create(TableViewDataSource*, Size view);
    TableView();

    void setDataSource(TableViewDataSource*);
    void setDelegate(TableViewDelegate*);
    void setDirection(ScrollDirection value) override;
    void setTopDown(bool on);  // vertical: the first cell at the top
    void setViewSize(Size size) override;

    void reloadData();  // keeps the distance from the start
    TableViewCell* dequeueCell();
    TableViewCell* cellAtIndex(int index) const;  // null when it is not in view
    void updateCellAtIndex(int index);

    void visit(Renderer&, const DrawState&) override;

protected:
    void offsetChanged() override;
    void tapped(Touch*) override;
    void animate(float seconds) override;

private:
    void measure();
    void fill();
    Vec2 placeOf(int index) const;

    TableViewDataSource* source = nullptr;
    TableViewDelegate* cellDelegate = nullptr;
    std::vector<float> ends;  // where each cell ends, counted from the start
    std::vector<float> across;
    RefVector<TableViewCell> used, waiting;
    int cellCount = 0;
    bool topDown = false, stale = true;
};

}  // namespace engine
