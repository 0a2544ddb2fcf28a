#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "UI/TabMarks.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// All cards of the game, in a row that scrolls: those that the player has, those that he can summon, and all
// of them, by city and colour. Mode 0 is the screen; in mode 1 it lies over a team and picks a card for it.
//
// The row of cities below and the cards follow each other: whoever scrolls through the cards sees the city
// change, whoever taps a city gets to its first card.
class Handbook : public UIBaseLayer, public TableViewDataSource, public TableViewDelegate {
public:
    static Handbook* create() { return create(0, nullptr); }
    static Handbook* create(int mode, Callback callback);  // gets this screen once a card is picked
    using Layer::init;
    bool init(int mode, Callback callback);
    void AcceptGuider(FunctionGuide* guider) override;

    int getCardId() const { return pickedNumber; }

    // For whom a card is picked: whoever changes a team knows it best.
    void askForTeam(std::function<const Army*()> asked) { teamOfOpener = std::move(asked); }

    // --- What the card's own screen calls
    void UpDate(Ref*);
    void UpdataArm(Ref* cardScreen);

    int numberOfCellsInTableView(TableView*) override { return static_cast<int>(cards.size()); }
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;
    void tableCellTouched(TableView*, TableViewCell* cell) override;
    void scrollViewDidScroll(ScrollView* view) override;

private:
    enum Tab { Owned, ToSummon, All };
    struct Entry {
        const CardBase* card;  // the player's own, else the definition
        CardSprite* own;       // null: he does not know it
    };
    struct Camp {
        int id;
        int firstCard;
    };

    // --- Handbook.cpp
    void createTable();
    void addPanels();
    void creatCardInfo();
    std::vector<Entry> cardsOfTab() const;
    Node* createCard(const Entry& entry);
    bool isFirstOfCamp(int index) const;
    void CardmoreInfo(Ref*);
    void open(int number, int cardMode, Callback whenChanged);
    void chooseTab(int tab);
    void hideBackBtn(Ref* text);
    void exitCb(Ref*);

    // --- HandbookFilters.cpp: cities, colours, and the team that a card is picked for
    void createScroll();
    void CreateDownBtnInfo();
    void addNewCount(Node* button, int camp);
    void chooseCamp(int camp);
    void markCamp(int camp);
    void scollTable();
    void createColorLayer();
    void Typeofcolorcb(int colour);
    void closeColours();
    const Army* editedTeam() const;
    int copiesLeft(const CardBase* card) const;  // that the team has not taken yet

    int mode = 0;
    Callback picked;
    std::function<const Army*()> teamOfOpener;
    int pickedNumber = -1;
    int tab = Owned, colour = 0, camp = 0, touched = 0;
    std::vector<Entry> cards;
    std::vector<Camp> camps;
    bool isFollowing = false;  // the cities follow the cards
    Vec2 savedOffset;

    TabMarks tabs;
    WeakPtr<Node> backdrop, emptyText, backButton, colourIcon, colourHolder, colourBar, selector;
    WeakPtr<TableView> table;
    WeakPtr<ScrollView> strip;
    std::vector<WeakPtr<Button>> campButtons;
    WeakPtr<Button> toLower, toHigher;
    WeakPtr<Lamp> lamp;
};
