#pragma once

#include <string>
#include <vector>

#include "Numbers.h"
#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// A shop that takes tokens: up to twelve goods, six on a page. A touch buys; a card is shown first, and
// bought when the player confirms it there.
//
// What it sells, for which tokens and in which layouts, the shops of the cities and of the war say
// themselves.
class TokenShop : public UIBaseLayer, public TableViewDataSource, public TableViewDelegate {
public:
    bool init() override;

    void WillBuyGoods(int index);
    void WillBuyCard(Ref*);  // confirmed on the card's screen
    void GoBackLayer(Ref*);

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int page) override;
    void tableCellTouchedByPoint(TableView*, TableViewCell* page, Touch* touch) override;
    void scrollViewDidScroll(ScrollView*) override;

protected:
    struct Look {
        const char *layout, *place;  // the place is that of the goods
        const char *topBar, *bottomBar, *slot;
        float firstColumn;
        const char* token;  // picture
        const char *greeting, *bought, *tooPoor;
        const char* answer;  // the message that brings the server's reply
        enum_LyaerStage back;
    };
    struct Goods {
        std::string key;  // for the server
        int price = 0;
        itemMap thing;
        std::string lock;  // what it waits for, if it cannot be bought yet
    };

    virtual const Look& look() const = 0;
    virtual std::vector<Goods> offers() const = 0;
    virtual int tokens() const = 0;
    virtual void buy(const Goods& goods) = 0;

private:
    void addBars(Node* layout);
    void turnPage();
    bool isOnFirstPage() const;
    void initCityUI();  // what is sold and what the player has
    void takeAnswer(Ref* thing);
    void tell(const std::string& words);
    Node* createSlot(const Goods& offer);
    void purchase(size_t index);

    std::vector<Goods> goods;
    WeakPtr<TableView> table;
    WeakPtr<Node> topBar, arrow;
    int selected = -1;  // the card on show
};
