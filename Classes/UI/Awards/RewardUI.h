#pragma once

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// Shows one award: a title, a text and its items. The OK button removes the award from the queue
// `CGameData::loginAwards`, if it comes from there, and posts "cmd_loginawareshow".
//
// The type of an award decides how it is shown:
// - "guide": fireworks celebrate the award
// - "arena": the OK button opens the hub
// - "boxAward": the items of an opened box, without a text
// - "boxAwardshow": only a preview of a box, so the OK button posts nothing
class RewardUI : public UIBaseLayer, public TableViewDataSource {
public:
    static RewardUI* create(const LoginAward& award);
    static RewardUI* next();  // shows the first award of the queue, which must not be empty
    using Layer::init;
    bool init(const LoginAward& award);

    void menuCallback(Ref*);

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    void showWords();
    void addItems();
    Vec2 firstPlace(size_t itemCount) const;  // the position of the first of `itemCount` items
    float itemDistance() const;
    Node* createItem(size_t index);

    LoginAward award;
    bool isFromQueue = false;
    WeakPtr<Node> layout;
};
