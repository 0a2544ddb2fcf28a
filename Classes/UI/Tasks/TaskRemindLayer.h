#pragma once

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// Tells for three seconds which daily tasks have just come on.
class TaskRemindLayer : public UIBaseLayer, public TableViewDataSource {
public:
    static constexpr float stay = 3;
    static TaskRemindLayer* create();
    bool init() override;

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    RefVector<TaskInfo> tasks;  // its own: the next reply replaces the game's
};
