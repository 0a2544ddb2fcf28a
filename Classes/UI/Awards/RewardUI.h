#pragma once

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// One award with its words and items. OK tells by "cmd_loginawareshow" that the next one may come; the type
// "boxAwardshow" is only a look into a box and tells nothing.
class RewardUI : public UIBaseLayer, public TableViewDataSource {
public:
    static RewardUI* create(const LoginAward& award);
    using Layer::init;
    bool init(const LoginAward& award);

    bool isWaiting = false;  // made from the first of the waiting awards, which it takes off the list

    void menuCallback(Ref*);

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    void showWords();
    void addItems();
    Node* createItem(size_t index);

    LoginAward award;
    WeakPtr<Node> layout;
    float step = 0;  // from one item to the next
};
