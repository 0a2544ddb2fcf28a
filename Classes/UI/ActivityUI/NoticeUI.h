#pragma once

#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The notices from the developers of the game. Their titles are on the left. The selected notice is on the
// right and has its own layout, which may have been downloaded.
class NoticeUI : public UIBaseLayer, public TableViewDataSource, public TableViewDelegate {
public:
    static NoticeUI* create();
    bool init() override;

    void menuCallback(Ref*);  // closes the notices

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;
    void tableCellTouched(TableView* table, TableViewCell* cell) override;

private:
    const NoticeType& chosenNotice() const;
    void InitUICsb();  // shows the chosen notice
    void showHeading(Node* page, const NoticeType& notice);
    void showContent(Node* page, const NoticeType& notice);
    void addRichText(Node* parent, const char* replaced, RichText* text, Vec2 anchor, Vec2 place);
    void leave();

    WeakPtr<Node> pagePlace;
    int selected = 0;
    bool isClosing = false;
};
