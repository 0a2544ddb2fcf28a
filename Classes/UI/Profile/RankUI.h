#pragma once

#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The ranking of the ladder, with the player's own rank. Posts "cmd_rankshow" when it closes.
class RankUI : public UIBaseLayer, public TableViewDataSource {
public:
    static RankUI* create();
    bool init() override;

    void exitCb(Ref*);

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    void showOwnRank();
    void closeByTouchBeside();
    void leave();

    WeakPtr<Node> panel;
    bool mayClose = false;  // the panel has slid in
};
