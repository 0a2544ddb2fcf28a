#pragma once

#include "Parse/GameRecords.h"
#include "UI/TabMarks.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The shop: diamonds for money, card packs and bargains for diamonds.
//
// What is bought with diamonds the server gives at once. Money is taken by the store of the phone first; its
// result comes back through the payment bridge, which then asks the server.
class StoreInterface : public UIBaseLayer, public TableViewDataSource {
public:
    static StoreInterface* create();
    bool init() override;

    void menuCallback(Ref* tabButton);
    void GoBackLayer(Ref*);

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

    // --- StorePurchase.cpp
    void ChargeCallback(Ref* buyButton);  // its tag is the place of the goods

private:
    enum Tab { Diamonds, Packs, Bargains, Nothing };

    void raiseEdges();
    void addTopBar(Node* place);
    void addTabs(Node* place);
    void showGoods();
    void newDay(Ref*);
    Node* createDiamondCell(const RechargeGoods& goods);
    Node* createPackCell(const CardPackage& pack);
    Node* createBargainCell(const SuperValuePackage& pack);

    void pay(int index);
    void buy(const char* kind, const SuperValuePackage& pack);
    void shopWaitingCreate();
    void tellOfOpenPayment();
    void shoppingCallback(Ref*);
    void shoppingFailCallback(Ref*);

    TabMarks tabs;
    WeakPtr<Node> ground;
    WeakPtr<TableView> table;
};
