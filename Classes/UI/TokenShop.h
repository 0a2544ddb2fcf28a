#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Numbers.h"
#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The base class of the shops that take tokens. A shop sells up to twelve things, six on a page. A tap on a
// card opens its details, where the player confirms the purchase. A tap on anything else buys it at once.
//
// The derived classes, `CityReputationShop` and `CityWarShop`, define the goods, the tokens and the layouts.
class TokenShop : public UIBaseLayer, public TableViewDataSource, public TableViewDelegate {
public:
    bool init() override;

    void WillBuyGoods(int index);
    void WillBuyCard(Ref*);  // the player has confirmed the purchase in the card's details
    void GoBackLayer(Ref*);

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int page) override;
    void tableCellTouchedByPoint(TableView*, TableViewCell* page, Touch* touch) override;
    void scrollViewDidScroll(ScrollView*) override;

protected:
    struct Look {
        const char* layout;
        const char* place;                      // the widget that marks the position of the goods
        const char *topBar, *bottomBar, *slot;  // layouts
        float firstColumn;
        const char* token;                        // the token's picture
        const char *greeting, *bought, *tooPoor;  // text keys
        const char* answer;                       // the message that is posted when the server has replied
        enum_LyaerStage back;
    };
    struct Goods {
        std::string key;  // identifies the goods in requests
        int price = 0;
        itemMap thing;
        std::string lock;  // describes what unlocks the goods; empty if they can be bought
    };

    virtual const Look& look() const = 0;
    virtual std::vector<Goods> offers() const = 0;
    virtual int tokens() const = 0;
    virtual void buy(const Goods& goods) = 0;

private:
    void addBars(Node* layout);
    bool addGoods(Node* layout);  // false if the layout has no place for them
    bool hasTwoPages() const;
    void turnPage();
    bool isOnFirstPage() const;
    void initCityUI();  // updates the goods and the player's tokens
    void takeAnswer(Ref* thing);
    void showMessage(const std::string& words);
    void protectGoodsFromSecondTap(Node* message);
    Node* createSlot(const Goods& offer);
    void buyIfPossible(const Goods& chosen);

    std::vector<Goods> goods;
    WeakPtr<TableView> table;
    WeakPtr<Node> topBar, arrow;
    std::optional<Goods> shownCard;  // its details are open, and the player can confirm the purchase
};
