#pragma once

#include "UI/TabMarks.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The hall of a conquered city. Its tabs describe the city, the bonuses of its levels and the team skills
// that its reputation unlocks. The player can also make the city their capital here.
class CityInformation : public UIBaseLayer, public TableViewDataSource {
public:
    static CityInformation* create();
    bool init() override;

    void initUI(Ref*);
    void menuCallback(Ref* tabButton);
    void SetMainCity(Ref*);
    void sendCapital(Ref*);
    void GoBackLayer(Ref*);

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    enum Tab { Details, Levels, Reputation };

    void addTopBar(Node* place);
    void addTabs(Node* place);
    void showPage();
    void showDetails();
    void showCapital(Node* details);
    void chooseCapital(Ref*);
    void showTable(Rect area);  // of levels or ranks

    RefPtr<CurentCityData> city;
    TabMarks tabs;
    WeakPtr<Node> page, rightHolder;  // contain the chosen tab
    int priceOfCapital = 0;           // in diamonds
};
