#include "UI/TokenShop.h"

#include <algorithm>
#include <cstdlib>

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Draws/GetNewCardLayer.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layouts.h"

namespace {

constexpr int goodsPerPage = 6, columns = 3;
constexpr float columnWidth = 220, upperRow = 325, lowerRow = 105;
constexpr Size page{660, 460};
constexpr Vec2 middle{0.5f, 0.5f}, shift{33, 20}, glitterPlace{858, 669};
constexpr int glitterZ = 10000, popupZ = 100000;
constexpr Color3B tooExpensive{255, 53, 53};

bool isCard(const std::string& id) {
    return id.find("card") != std::string::npos;
}

}  // namespace

bool TokenShop::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    Node* layout = addLayout(this, look().layout);
    playLayout(layout, look().layout);
    if (Spine* glitter = CREATE_COMMON_SPINE("interface_shopdiamond", layout, true, middle)) {
        glitter->setLocalZOrder(glitterZ);
        glitter->setPosition(glitterPlace);
        glitter->setAnimation(0, "animation", true);
    }
    addBars(layout);

    goods = offers();
    Node* place = find(layout, look().place);
    if (!place) return false;
    place->setPosition(place->getPosition() + shift);
    const bool isShort = goods.size() < goodsPerPage;
    auto* list = TableView::create(this, isShort ? Size(2 * page.width, page.height) : page);
    list->setDelegate(this);
    list->setDirection(ScrollDirection::Horizontal);
    list->setPosition(-15, 0);
    place->addChild(list);
    table = list;
    arrow = keepSize(bindClick(layout, "turn", [this](Ref*) { turnPage(); }));
    if (arrow) arrow->setVisible(goods.size() > goodsPerPage);
    initCityUI();
    list->reloadData();

    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &TokenShop::takeAnswer, look().answer);
    center->addObserver(this, &TokenShop::WillBuyCard, "CityReputationShopBuyCard");
    return true;
}

void TokenShop::addBars(Node* layout) {
    topBar = addLayout(find(layout, "Store_Up"), look().topBar);
    keepSize(bindClick(topBar, "bnt_FH", [this](Ref*) { exitLayer({this, &TokenShop::GoBackLayer}); }));
    setText(addLayout(find(layout, "Store_Down"), look().bottomBar), "Text_1", textOf(look().greeting));
}

void TokenShop::GoBackLayer(Ref*) {
    SceneManager::getInctanse()->RunScece(look().back);
}

void TokenShop::initCityUI() {
    goods = offers();
    setText(topBar, "Text_DB", std::to_string(tokens()));
}

// --- The pages

bool TokenShop::isOnFirstPage() const {
    return table->getContentOffset().x > -page.width / 2;
}

void TokenShop::turnPage() {
    table->setContentOffset({isOnFirstPage() ? -page.width : 0, 0}, true);
}

void TokenShop::scrollViewDidScroll(ScrollView*) {
    if (arrow && table) arrow->setScaleX(isOnFirstPage() ? 1 : -1);
}

// --- The goods

int TokenShop::numberOfCellsInTableView(TableView*) {
    return goods.size() < goodsPerPage ? 1 : 2;
}

Size TokenShop::cellSizeForTable(TableView*) {
    return page;
}

TableViewCell* TokenShop::tableCellAtIndex(TableView* view, int index) {
    TableViewCell* cell = emptyCell(view);
    const int first = index * goodsPerPage;
    const int end = std::min(first + goodsPerPage, static_cast<int>(goods.size()));
    for (int i = first; i < end; ++i) {
        Node* slot = createSlot(goods[static_cast<size_t>(i)]);
        const int place = i - first;
        slot->setTag(place);
        slot->setPosition(look().firstColumn + columnWidth * static_cast<float>(place % columns),
                          place < columns ? upperRow : lowerRow);
        cell->addChild(slot);
    }
    return cell;
}

Node* TokenShop::createSlot(const Goods& offer) {
    auto* game = CGameData::getInstance();
    Node* slot = Layouts::load(look().slot);
    setPicture(slot, "Image_DJ", game->getImageFromName(offer.thing).name);
    setText(slot, "Text_1", game->getNameFromItemMap(offer.thing));
    setText(slot, "count", format(textOf("key510"), offer.thing.count));
    setShown(slot, "count", offer.thing.count > 1);
    Node* price = setText(slot, "Text_DB", std::to_string(offer.price));
    if (price && tokens() < offer.price) price->setColor(tooExpensive);
    if (findIfAny(slot, "Text_1_0")) {
        setText(slot, "Text_1_0", offer.lock);
        setShown(slot, "Text_1_0", !offer.lock.empty());
        for (const char* part : {"Image_DB", "Text_DB"}) setShown(slot, part, offer.lock.empty());
    }
    return slot;
}

void TokenShop::tableCellTouchedByPoint(TableView*, TableViewCell* cell, Touch* touch) {
    const Vec2 place = cell->convertToNodeSpace(touch->getLocation());
    for (Node* slot : cell->getChildren()) {
        Node* board = findIfAny(slot, "Image_TZGQ");
        if (!board) continue;
        const Size size = board->getContentSize();
        const Vec2 corner = slot->getPosition() - Vec2(size.width, size.height) / 2;
        if (!Rect(corner, size).contains(place)) continue;
        return WillBuyGoods(cell->getIdx() * goodsPerPage + slot->getTag());
    }
}

// --- Buying

void TokenShop::WillBuyGoods(int index) {
    if (index < 0 || index >= static_cast<int>(goods.size())) return;
    const auto place = static_cast<size_t>(index);
    const Goods& chosen = goods[place];
    if (!isCard(chosen.thing.name)) return purchase(place);
    shownCard = place;
    CGameData::getInstance()->buyingItem = {look().token, chosen.price, ""};
    const int cardNumber = std::atoi(chosen.thing.name.c_str());
    addChild(Cardmoreinfolayer::create(cardNumber, Cardmoreinfolayer::OfShop, nullptr), popupZ);
}

void TokenShop::WillBuyCard(Ref*) {
    if (!shownCard) return;
    const size_t index = *shownCard;
    shownCard.reset();
    purchase(index);
}

void TokenShop::purchase(size_t index) {
    const Goods chosen = goods[index];
    if (!chosen.lock.empty()) return showMessage(textOf("key534"));
    if (tokens() < chosen.price) return showMessage(textOf(look().tooPoor));
    buy(chosen);
    initCityUI();
}

void TokenShop::takeAnswer(Ref* thing) {
    const auto* id = dynamic_cast<TextObject*>(thing);
    if (id && isCard(id->getText())) {
        if (auto* card = GetNewCardLayer::create({{id->getText(), 1, "card"}}, true)) addChild(card, popupZ);
    } else {
        showMessage(textOf(look().bought));
    }
    initCityUI();
    table->reloadData();
}

// Shows a short message. Players often close it with a double tap, and the second tap must not buy the goods
// below. The listener makes the engine ignore quick second taps on the goods.
void TokenShop::showMessage(const std::string& words) {
    auto* message = TIPLayer::create(words, TIPLayer::Tip);
    addChild(message, popupZ);
    swallowTouches(message)->isTappedAt = [this](Vec2 place) {
        return table && Rect({}, table->getViewSize()).contains(table->convertToNodeSpace(place));
    };
}
