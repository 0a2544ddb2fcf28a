#pragma once

#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The page of the event that rewards players for opening card packs. Each row of the list is a tier: a number
// of opened packs, and the reward for it.
class DrawAwardPage : public UIBaseLayer, public TableViewDataSource {
public:
    static DrawAwardPage* create();
    bool init() override;
    static bool canBeClaimed(const GachaReward& tier);

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    void claim(int index);
    static void showAwards(Node* row, const GachaReward& tier);
    void getGachaRewardCallback(Ref*);  // the player has received a reward
    void refused(Ref*);
    void updateRows(Ref*);  // the player's data has changed
    void showTime(float);

    WeakPtr<Node> head;
    WeakPtr<TableView> table;
    bool isClaiming = false;  // the player has claimed a reward, and the server has not replied yet
};
