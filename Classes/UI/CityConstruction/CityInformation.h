#pragma once

#include "UI/TabMarks.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The hall of a conquered city: what it is like, what its levels and its reputation bring, and whether it is
// the player's capital.
class CityInformation : public UIBaseLayer, public TableViewDataSource {
public:
    static CityInformation* create();
    bool init() override;

    void initUI(Ref*);  // what stands beside the tabs, anew
    void menuCallback(Ref* tabButton);
    void SetMainCity(Ref*);
    void moveCapital(Ref*);
    void GoBackLayer(Ref*);

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    enum Tab { Details, Levels, Reputation };

    void addTopBar(Node* place);
    void addTabs(Node* place);
    void showDetails();
    void showCapital(Node* page);
    void showTable(Size size, float y);
    void showTeamSkills();
    Node* createLevel(int index);
    void addBonuses(Node* row, int index);
    Node* createRank(int index);

    RefPtr<CurentCityData> city;
    TabMarks tabs;
    WeakPtr<Node> rightHolder, details;
    WeakPtr<TableView> levelTable;
};
