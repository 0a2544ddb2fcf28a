#pragma once

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// One award with its words and items. OK takes it out of the line of those that wait and tells so by
// "cmd_loginawareshow"; the type "boxAwardshow" is only a look into a box and tells nothing.
class RewardUI : public UIBaseLayer, public TableViewDataSource {
public:
    static RewardUI* create(const LoginAward& award);
    static RewardUI* next();  // the first of `loginAwards`, of which there must be one
    using Layer::init;
    bool init(const LoginAward& award);

    void menuCallback(Ref*);

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    void showWords();
    void addItems();
    Node* createItem(size_t index);

    LoginAward award;
    bool isWaiting = false;  // in `loginAwards`
    WeakPtr<Node> layout;
    float step = 0;  // from one item to the next
};
