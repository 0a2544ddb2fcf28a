#include "UI/Store/StoreInterface.h"

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/Lamp.h"
#include "UI/ScreenTools.h"
#include "engine/base/Clock.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"

namespace {

constexpr Size listSize{1170, 650}, cellSize{350, 650};
constexpr Vec2 cellMiddle{175, 330};
constexpr int listZ = 1, edgeZ = 2, lampZ = 1000;
constexpr long secondsPerDay = 24 * 60 * 60;

// Shows how many more times the player can buy the pack. If it has two limits, this is the daily one.
void showLimit(Node* cell, const SuperValuePackage& pack) {
    const bool isDaily = pack.dailyLimitCnt > 0;
    const int limit = isDaily ? pack.dailyLimitCnt : pack.foreverLimitCnt;
    const int left = isDaily ? pack.nowDailyLimitCnt : pack.nowForeverLimitCnt;
    setShown(cell, "Image_XG", limit > 0);
    if (limit <= 0) return;
    setText(cell, "Text_XG", textOf(isDaily ? "key611" : "key614"));  // "Daily limit" or "Limit"
    setText(cell, "Text_XG_0", format("%d/%d", left, limit));
}

void showDaysLeft(Node* cell, long days) {
    setText(cell, "Text_XS_0", days > 1 ? std::to_string(days) : "");
    setText(cell, "Text_XS_0_0",
            days > 1 ? textOf("key613")  // "days left"
                     : translated(days == 1 ? "1 day left" : "Last day"));
}

// Fills in the parts that the cells for card packs and bargains share.
void showOffer(Node* cell, const SuperValuePackage& pack) {
    setText(cell, "Text_XS", textOf("key610"));  // "Limited time"
    setText(cell, "Text_YJ", textOf("key612"));  // "Was"
    setText(cell, "Text_SL_1", pack.name);
    setText(cell, "Text_DB", std::to_string(pack.costDiamond));

    const bool isCheaper = pack.discountRate > 0;
    for (const char* part : {"Text_YJ", "Image_DGT", "Text_6"}) setShown(cell, part, isCheaper);
    if (isCheaper)
        setText(cell, "Text_6", std::to_string(static_cast<int>(pack.costDiamond / pack.discountRate)));

    const bool ends = !pack.endSaleTime.empty();
    setShown(cell, "Image_XS", ends);
    if (ends) showDaysLeft(cell, secondsUntil(timeFromText(pack.endSaleTime)) / secondsPerDay);
    showLimit(cell, pack);
}

void showAmount(Node* cell, const std::vector<itemMap>& award) {
    setText(cell, "Text_SL", award.empty() ? "" : std::to_string(award.front().count));
}

}  // namespace

StoreInterface* StoreInterface::create() {
    return make<StoreInterface>();
}

bool StoreInterface::init() {
    if (!Layer::init()) return false;
    ground = addBackground("Mall.csb");
    setText(ground, "Text_1", translated("敬请期待！"));  // "Come back later!", if a tab is empty
    addTopBar(find(ground.get(), "Store_Up"));
    addTabs(find(ground.get(), "Store_Down"));
    Lamp::hang(this, find(ground.get(), "Image_DL"), swallowTouches(this), lampZ);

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
    const RefPtr<Node> edges = find(ground.get(), "edges");
    if (!edges) return;
    edges->removeFromParent(false);
    addChild(edges.get(), edgeZ);
}

void StoreInterface::addTopBar(Node* place) {
    Node* bar = addLayout(place, "Mall_Up.csb");
    dropTopBar(bar, {0, 0});
    setDiamondText(find<Text>(bar, "Text_DB"));
    bindClick(bar, "bnt_FH", [this](Ref*) { exitLayer({this, &StoreInterface::GoBackLayer}); });
    bindClick(bar, "btn_DB", {static_cast<UIBaseLayer*>(this), &UIBaseLayer::GoToStore});
}

void StoreInterface::addTabs(Node* place) {
    Node* column = addLayout(place, "Mall_Left.csb");
    leftShow(column, {-300, column->getPositionY()}, column->getPosition());
    setText(column, "Text_ZXRW_0", textOf("key605"));  // "Diamonds"
    setText(column, "Text_ZXRW_1", textOf("key606"));  // "Supplies"
    setText(column, "Text_ZXRW", textOf("key607"));    // "Gold and bundles"
    constexpr struct {
        Tab tab;
        const char *button, *mark, *words;
    } entries[] = {{Diamonds, "btn_ZXRW_0", "Image_YYY", "Text_ZXRW_0"},
                   {Packs, "btn_MRRW_0", "Image_KZHY", "Text_ZXRW_1"},
                   {Bargains, "btn_ZXRW", "Image_QBY", "Text_ZXRW"},
                   {ComingSoon, "btn_MRRW", "Image_QBY_0", "Text_MRRW"}};
    for (const auto& [tab, button, mark, words] : entries) {
        tabs.add(find(column, mark), find(column, words));
        bindClick(column, button, {this, &StoreInterface::menuCallback}, tab);
    }
    tabs.start(tabThatSells(CGameData::getInstance()->storeTab));
}

// Returns the tab for a `ShopTab`.
int StoreInterface::tabThatSells(int goods) {
    switch (goods) {
        case ShopTab::Souls: return Packs;
        case ShopTab::Gold: return Bargains;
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
    setShown(ground, "Text_1", isEmpty);
    setShown(this, "edges", !isEmpty);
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
    switch (tabs.chosen()) {
        case Diamonds: return static_cast<int>(game->rechargeGoods.size());
        case Packs: return static_cast<int>(game->cardPackages.size());
        case Bargains: return static_cast<int>(game->valuePackages.size());
        default: return 0;
    }
}

Size StoreInterface::cellSizeForTable(TableView*) {
    return cellSize;
}

TableViewCell* StoreInterface::tableCellAtIndex(TableView* list, int index) {
    TableViewCell* row = emptyCell(list);
    const auto* game = CGameData::getInstance();
    const auto i = static_cast<size_t>(index);
    Node* cell = tabs.chosen() == Diamonds ? createDiamondCell(game->rechargeGoods[i])
                 : tabs.chosen() == Packs  ? createPackCell(game->cardPackages[i])
                                           : createBargainCell(game->valuePackages[i]);
    Widget* buyButton = bindQuietClick(cell, "btn_GM", [this](Ref* button) { ChargeCallback(button); });
    if (buyButton) buyButton->setTag(index);
    cell->setPosition(cellMiddle);
    row->addChild(cell);
    slideInColumn(list, row, 330);
    return row;
}

Node* StoreInterface::createDiamondCell(const RechargeGoods& goods) {
    Node* cell = Layouts::load("Mall_Middle.csb");
    playLayout(cell, "Mall_Middle.csb");
    setText(cell, "Text_SL_3", textOf("key609"));  // "Diamonds"
    setShown(cell, "Image_CZ", goods.firstChargeDiamond > 0);
    if (goods.firstChargeDiamond > 0)  // "First purchase: +%d"
        setText(cell, "Text_SL_1", format(textOf("key608"), goods.firstChargeDiamond));
    setPicture(cell, "Image_ZS_0", goods.icon);
    setText(cell, "Text_DB", format("¥ %d", goods.costCNY));
    showAmount(cell, goods.award);

    // Centres the diamond and the number next to it as a group.
    constexpr float groupCentre = 215, halfDiamond = 26;
    Node* diamond = find(cell, "Image_ZS");
    Node* amount = find(cell, "Text_SL");
    if (diamond && amount) {
        const float groupWidth = diamond->getContentSize().width + amount->getContentSize().width;
        diamond->setPositionX(groupCentre - groupWidth / 2 - halfDiamond);
    }
    return cell;
}

Node* StoreInterface::createPackCell(const CardPackage& pack) {
    Node* cell = Layouts::load("Mall_Middle1.csb");
    playLayout(cell, "Mall_Middle1.csb");
    showOffer(cell, pack);
    showAmount(cell, pack.award);
    setPicture(cell, "Image_ZS", pack.icon);
    Node* picture = bindClick(cell, "Image_ZS", [this, words = pack.desc](Ref*) {
        CreateTIPLayer(words, nullptr, TIPLayer::Ok, nullptr);
    });
    constexpr Vec2 middle{0.5f, 0.5f};
    Spine* glow = CREATE_CARD_SPINE(pack.iconAni, picture, middle);
    if (glow) glow->setAnimation(0, "animation", true);
    return cell;
}

Node* StoreInterface::createBargainCell(const SuperValuePackage& pack) {
    Node* cell = Layouts::load("Mall_Middle2.csb");
    playLayout(cell, "Mall_Middle2.csb");
    showOffer(cell, pack);
    setPicture(cell, "Image_LB", pack.icon);
    setText(cell, "Text_SL", pack.desc);
    return cell;
}
