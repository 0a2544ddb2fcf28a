#pragma once

#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The player's mail: a list of letters on the left, the selected letter with its gifts on the right.
class MailLayer : public UIBaseLayer, public TableViewDataSource, public TableViewDelegate {
public:
    static MailLayer* create();
    bool init() override;

    void selectOneItem(int index);
    void lingQu(Ref*);  // claims the gifts
    void closeCallback(Ref*);

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView*, int index) override;
    void tableCellTouched(TableView*, TableViewCell* cell) override;

private:
    void mailList(Ref*);
    void getMail(Ref*);
    void openLetter(int index);
    void markRead(int index);
    void addGifts(const std::vector<itemMap>& award);
    void clearLetter();

    WeakPtr<Node> ground, letter;
    WeakPtr<TableView> table;
    int selected = -1;  // the index of the open letter; -1 if none is open
    bool isClosing = false;
};
