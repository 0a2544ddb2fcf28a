#pragma once

#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The page with the gifts for a player's first days. They can claim one gift per day.
class GiftPage : public UIBaseLayer, public TableViewDataSource {
public:
    static GiftPage* create(Vec2 place);
    using Layer::init;
    bool init(Vec2 place);

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int day) override;

private:
    void showDays(Ref* = nullptr);  // also runs when a new day begins
    void addAward(Node* row, const itemMap& item, int place);
    void showState(Node* row, int day);
    void claim();
    void rewardCallBack(Ref*);  // the player has received today's gift
    void showCard(const std::string& cardId);

    WeakPtr<TableView> table;
    float nameSize = 0;  // font size of the awards' names
};
