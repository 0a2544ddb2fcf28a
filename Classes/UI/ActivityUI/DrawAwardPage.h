#pragma once

#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The page of the event that rewards players for opening card packs.
class DrawAwardPage : public UIBaseLayer, public TableViewDataSource {
public:
    static DrawAwardPage* create();
    bool init() override;

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int tier) override;

private:
    void claim(int tier);
    void getGachaRewardCallback(Ref*);
    void refused(Ref*);
    void showRewards(Ref*);
    void showTime(float);

    WeakPtr<Node> head;
    WeakPtr<TableView> table;
    bool isClaiming = false;
};
