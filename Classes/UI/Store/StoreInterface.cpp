// The shop: a row of goods that scrolls, with tabs for diamonds, card packs and bargains. `StoreCells.cpp`
// creates the goods in the row, and `StorePurchase.cpp` sells them.

#include "UI/Store/StoreInterface.h"

#include <cassert>

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/Lamp.h"
#include "UI/ScreenTools.h"
#include "engine/base/Clock.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"

namespace {

constexpr Size listSize{1170, 650}, cellSize{350, 650};
constexpr Vec2 cellMiddle{175, 330};
constexpr const char* emptyTabText = "Text_1";
constexpr int listZ = 1, edgeZ = 2;
constexpr int lastShopTab = 4;  // not in `ShopTab`, because only apps that use the game as a library open it

}  // namespace

StoreInterface* StoreInterface::create() {
    return make<StoreInterface>();
}

bool StoreInterface::init() {
    if (!Layer::init()) return false;
    ground = addBackground("Mall.csb");
    setText(ground, emptyTabText, translated("敬请期待！"));  // "Come back later!"
    addTopBar(find(ground.get(), "Store_Up"));
    addTabs(find(ground.get(), "Store_Down"));
    TouchListener* touches = swallowTouches(this);
    Lamp::hang(this, find(ground.get(), "Image_DL"), touches, 1000);  // flares up when it is touched

    table = addList(this, this, {{150, 0}, listSize}, ScrollDirection::Horizontal, listZ);
    raiseEdges();
    showGoods();
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &StoreInterface::newDay, "cmd_newday");
    center->addObserver(this, &StoreInterface::shoppingCallback, "cmd_ShopScessee");
    center->addObserver(this, &StoreInterface::shoppingFailCallback, "CMD_ShopFail");
    return true;
}

// Draws the shadows at the left and right edge above the list, so that the goods fade out below them.
void StoreInterface::raiseEdges() {
    const RefPtr<Node> shadows = find(ground.get(), "edges");
    if (!shadows) return;
    shadows->removeFromParent(false);
    addChild(shadows.get(), edgeZ);
    edges = shadows.get();
}

void StoreInterface::addTopBar(Node* place) {
    Node* bar = addLayout(place, "Mall_Up.csb");
    dropTopBar(bar, {0, 0});
    setDiamondText(find<Text>(bar, "Text_DB"));
    bindClick(bar, "bnt_FH", [this](Ref*) { exitLayer({this, &StoreInterface::GoBackLayer}); });
    bindClick(bar, "btn_DB", [](Ref*) { openShop(ShopTab::Diamonds); });  // opens the shop again on this tab
}

void StoreInterface::addTabs(Node* place) {
    Node* column = addLayout(place, "Mall_Left.csb");
    leftShow(column, {-300, column->getPositionY()}, column->getPosition());
    constexpr struct {
        Tab tab;
        const char *button, *mark, *words;
        const char* textKey;  // null if the layout already contains the text
    } entries[] = {{Diamonds, "btn_ZXRW_0", "Image_YYY", "Text_ZXRW_0", "key605"},  // "Diamonds"
                   {Packs, "btn_MRRW_0", "Image_KZHY", "Text_ZXRW_1", "key606"},    // "Supplies"
                   {Bargains, "btn_ZXRW", "Image_QBY", "Text_ZXRW", "key607"},      // "Gold and bundles"
                   {ComingSoon, "btn_MRRW", "Image_QBY_0", "Text_MRRW", nullptr}};
    for (const auto& [tab, button, mark, words, textKey] : entries) {
        if (textKey) setText(column, words, textOf(textKey));
        assert(tab == tabs.size());  // `tabs` numbers its entries from 0
        tabs.add(find(column, mark), find(column, words));
        bindClick(column, button, {this, &StoreInterface::menuCallback}, tab);
    }
    tabs.start(tabThatSells(CGameData::getInstance()->storeTab));
}

int StoreInterface::tabThatSells(int shopTab) {
    switch (shopTab) {
        case ShopTab::Souls: return Packs;
        case ShopTab::Gold: return Bargains;
        case lastShopTab: return ComingSoon;
        default: return Diamonds;
    }
}

void StoreInterface::menuCallback(Ref* tabButton) {
    const int tab = static_cast<Node*>(tabButton)->getTag();
    if (tab == tabs.chosen()) return;
    tabs.choose(tab);
    table->setContentOffset({});
    showGoods();
}

void StoreInterface::showGoods() {
    table->reloadData();
    const bool isEmpty = numberOfCellsInTableView(table) == 0;
    setShown(ground, emptyTabText, isEmpty);
    if (edges) edges->setVisible(!isEmpty);
}

// Daily limits start again at midnight.
void StoreInterface::newDay(Ref*) {
    showGoods();
}

void StoreInterface::GoBackLayer(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

// --- The goods

int StoreInterface::numberOfCellsInTableView(TableView*) {
    const auto* game = CGameData::getInstance();
    switch (chosenTab()) {
        case Diamonds: return static_cast<int>(game->rechargeGoods.size());
        case Packs: return static_cast<int>(game->cardPackages.size());
        case Bargains: return static_cast<int>(game->valuePackages.size());
        case ComingSoon: break;
    }
    return 0;
}

Size StoreInterface::cellSizeForTable(TableView*) {
    return cellSize;
}

TableViewCell* StoreInterface::tableCellAtIndex(TableView* list, int index) {
    TableViewCell* row = emptyCell(list);
    Node* cell = createCell(static_cast<size_t>(index));
    Widget* buyButton = bindQuietClick(cell, "btn_GM", [this](Ref* button) { ChargeCallback(button); });
    if (buyButton) buyButton->setTag(index);
    cell->setPosition(cellMiddle);
    row->addChild(cell);
    slideInColumn(list, row, cellSize.width);
    return row;
}

Node* StoreInterface::createCell(size_t index) {
    const auto* game = CGameData::getInstance();
    switch (chosenTab()) {
        case Diamonds: return createDiamondCell(game->rechargeGoods[index]);
        case Packs: return createPackCell(game->cardPackages[index]);
        case Bargains: return createBargainCell(game->valuePackages[index]);
        case ComingSoon: break;  // has no goods
    }
    return Node::create();
}
