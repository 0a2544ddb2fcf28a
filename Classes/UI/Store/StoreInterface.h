#pragma once

#include "Parse/GameRecords.h"
#include "UI/TabMarks.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The shop. It sells diamonds for money, and card packs and bargains for diamonds.
//
// The server delivers packs and bargains at once. Diamonds are first paid for in the phone's app store, which
// returns its result to `ThirdSdkMgr`; only then does the game ask the server for them.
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
    void ChargeCallback(Ref* buyButton);  // the button's tag is the index of the goods

private:
    enum Tab { Diamonds, Packs, Bargains, ComingSoon };  // `Packs` are called "Supplies" on the screen

    void raiseEdges();
    void addTopBar(Node* place);
    void addTabs(Node* place);
    // Returns the enum, so that the compiler reports tabs that are missing in a `switch`.
    Tab chosenTab() const { return static_cast<Tab>(tabs.chosen()); }
    static int tabThatSells(int shopTab);
    void showGoods();
    void newDay(Ref*);
    Node* createCell(size_t index);

    // --- StoreCells.cpp
    Node* createDiamondCell(const RechargeGoods& goods);
    Node* createPackCell(const CardPackage& pack);
    Node* createBargainCell(const SuperValuePackage& pack);

    // --- StorePurchase.cpp
    void pay(int index);                                        // for diamonds
    void buy(const char* kind, const SuperValuePackage& pack);  // `kind` is the server's name for the tab
    void coverDuringPayment(const std::string& order);
    void shopWaitingCreate();
    void showPaymentIsOpen();
    void shoppingCallback(Ref*);
    void shoppingFailCallback(Ref*);

    TabMarks tabs;
    WeakPtr<Node> ground;
    WeakPtr<Node> edges;  // the shadows at both ends of the list
    WeakPtr<TableView> table;
};
