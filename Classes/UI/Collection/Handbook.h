#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "UI/Collection/ColourBar.h"
#include "UI/TabMarks.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

class CityRow;

// All cards of the game in a row that scrolls. Three tabs show the cards that the player has, those that they
// can summon, or all; the player can also filter by colour. The handbook is either a screen of its own, or a
// pop-up in which the player picks a card for a team.
//
// Below the cards is a row of cities, because the cards are sorted by city. When the player scrolls through
// the cards, the marked city changes. A tap on a city scrolls to its first card.
class Handbook : public UIBaseLayer, public TableViewDataSource, public TableViewDelegate {
public:
    enum Mode { Screen = 0, CardPicker = 1 };

    static Handbook* create() { return create(Screen, nullptr); }
    // When the player has picked a card, the callback runs with the handbook as its sender.
    static Handbook* create(int mode, Callback callback);
    using Layer::init;
    bool init(int mode, Callback callback);
    void AcceptGuider(FunctionGuide* guider) override;

    int getCardId() const { return pickedNumber; }

    // Sets a function that returns the team for which the player picks a card. Without it, the handbook uses
    // the team in `CGameData`.
    void askForTeam(std::function<const Army*()> getTeam) { getOpenersTeam = std::move(getTeam); }

    // --- Callbacks of `Cardmoreinfolayer`
    void UpDate(Ref*);
    void UpdataArm(Ref* cardScreen);

    int numberOfCellsInTableView(TableView*) override { return static_cast<int>(cards.size()); }
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;
    void tableCellTouched(TableView*, TableViewCell* cell) override;
    void scrollViewDidScroll(ScrollView* view) override;

private:
    enum Tab { Owned, ToSummon, All };
    static constexpr float cardWidth = 332.5f;  // includes the gap after the card
    struct Entry {
        const CardBase* card;    // the player's card, or the definition if they have never had it
        RefPtr<CardSprite> own;  // null if the player has never had this card
    };
    // A city whose cards are in the row.
    struct Camp {
        int id;
        int firstCard;  // an index into `cards`
        float firstCardX() const { return cardWidth * static_cast<float>(firstCard); }
    };

    // --- Handbook.cpp
    void createTable();
    void addBackButton();
    void addUpperPanel(TouchListener* touches);
    void addTabs(Node* upperPanel);
    void creatCardInfo();  // fills the row again
    std::vector<Entry> cardsOfTab() const;
    std::vector<Entry> ownCards() const;
    std::vector<Entry> allCards() const;
    bool isFilteredOut(const Entry& entry) const;
    void findCamps();
    void showEmptyText();
    Node* createCard(const Entry& entry);
    bool isFirstOfCamp(int index) const;
    const Entry* touchedEntry() const;  // null if the row does not contain it any more
    void CardmoreInfo(Ref*);            // opens the card that the player has touched
    void open(int number, int cardMode, Callback whenChanged);
    void chooseTab(int tab);
    void createColorLayer();  // opens the filter for colours
    void Typeofcolorcb(int colour);
    void hideBackBtn(Ref* text);  // hides the back button if the text is "0", otherwise shows it
    void exitCb(Ref*);

    // --- HandbookCities.cpp
    void createScroll();         // adds the row of cities
    void CreateDownBtnInfo();    // fills the row of cities
    void chooseCamp(int index);  // marks the city and scrolls to its cards
    void markCamp(int index);
    void scollTable();  // scrolls to the first card of the marked city

    // --- HandbookTeam.cpp: the team for which the player picks a card
    const Army* editedTeam() const;  // may be null
    bool isInTeam(const CardBase* card) const;
    int copiesLeft(const CardBase* card) const;  // copies that are not in the team yet
    bool showsCopiesLeft() const { return mode == CardPicker && tab == Owned; }

    int mode = Screen;
    Callback picked;
    std::function<const Army*()> getOpenersTeam;
    int pickedNumber = -1;
    int tab = Owned;
    int colour = ColourBar::allColours;  // or a `GemColour`
    int markedCamp = 0;                  // an index into `camps`
    std::string touchedId;               // the card that the player has touched last
    std::vector<Entry> cards;
    std::vector<Camp> camps;
    bool isScrollingByCode = false;  // while this is set, scrolling does not mark another city

    TabMarks tabs;
    WeakPtr<Node> backdrop, backButton, colourIcon, colourHolder;
    WeakPtr<Text> emptyText;
    WeakPtr<TableView> table;
    WeakPtr<CityRow> cityRow;
    WeakPtr<ColourBar> colourBar;
};
