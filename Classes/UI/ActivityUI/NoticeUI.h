#pragma once

#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The news from the makers of the game: titles at the left, the chosen one at the right on a page of its own,
// which may have been downloaded.
class NoticeUI : public UIBaseLayer, public TableViewDataSource, public TableViewDelegate {
public:
    static NoticeUI* create();
    bool init() override;

    void menuCallback(Ref*);  // closes it

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;
    void tableCellTouched(TableView* table, TableViewCell* cell) override;

private:
    void InitUICsb();  // the page of the chosen notice
    void addRichText(Node* parent, const char* replaced, RichText* text, Vec2 anchor, Vec2 place);
    void leave();

    WeakPtr<Node> pagePlace;
    int selected = 0;
    bool isClosing = false;
};
