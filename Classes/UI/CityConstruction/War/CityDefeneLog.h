#pragma once

#include <vector>

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The log of the attacks on the player's city. If the defence was lost, the player can fight back.
class CityDefeneLog : public UIBaseLayer, public TableViewDataSource {
public:
    static CityDefeneLog* create();
    bool init() override;

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    void showOutcome(Node* row, const DefendHistory& attack);
    void fightBack(const DefendHistory& attack);
    void DefendFight(Ref*);
    void GoToLayer(Ref*);

    std::vector<DefendHistory> attacks;
};
