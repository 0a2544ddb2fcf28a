#pragma once

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// Shows for three seconds which daily tasks have just made progress.
class TaskRemindLayer : public UIBaseLayer, public TableViewDataSource {
public:
    static constexpr float secondsShown = 3;
    static TaskRemindLayer* create();
    bool init() override;

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    RefVector<TaskInfo> tasks;  // a copy, because the next reply may change the game's list
};
