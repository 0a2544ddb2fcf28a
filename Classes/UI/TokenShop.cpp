// The base class of the shops that take tokens. It shows the goods and handles the purchases. A derived class
// defines the layouts, the goods and the tokens: `look`, `offers`, `tokens` and `buy`.

#include "UI/TokenShop.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Draws/GetNewCardLayer.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layouts.h"

namespace {

constexpr int goodsPerPage = 6;
constexpr Size pageSize{660, 460};
constexpr int popupZ = 100000;
constexpr Color3B tooExpensive{255, 53, 53};

}  // namespace

bool TokenShop::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    Node* layout = addMovingLayout(this, look().layout);
    playSpine("interface_shopdiamond", layout,
              {.place = Vec2(858, 669), .z = 10000, .isLight = true, .loops = true});
    addBars(layout);
    initCityUI();  // loads the goods for `addGoods`
    if (!addGoods(layout)) return false;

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

bool TokenShop::addGoods(Node* layout) {
    Node* marker = find(layout, look().place);
    if (!marker) return false;
    // A single page must not scroll, so its window is wider than the content.
    const Size window = hasTwoPages() ? pageSize : Size(2 * pageSize.width, pageSize.height);
    table = TableView::create(this, window);
    table->setDelegate(this);
    table->setDirection(ScrollDirection::Horizontal);
    table->setPosition(18, 20);
    marker->addChild(table);
    arrow = keepSize(bindClick(layout, "turn", [this](Ref*) { turnPage(); }));
    if (arrow) arrow->setVisible(hasTwoPages());
    table->reloadData();
    return true;
}

void TokenShop::GoBackLayer(Ref*) {
    SceneManager::getInctanse()->RunScece(look().back);
}

// Loads the goods, and shows how many tokens the player has.
void TokenShop::initCityUI() {
    goods = offers();
    setText(topBar, "Text_DB", std::to_string(tokens()));
}

// --- The pages. A shop sells at most twelve things, so there are one or two pages.

bool TokenShop::hasTwoPages() const {
    return goods.size() > goodsPerPage;
}

bool TokenShop::isOnFirstPage() const {
    return table->getContentOffset().x > -pageSize.width / 2;
}

void TokenShop::turnPage() {
    constexpr bool isAnimated = true;
    table->setContentOffset({isOnFirstPage() ? -pageSize.width : 0, 0}, isAnimated);
}

void TokenShop::scrollViewDidScroll(ScrollView*) {
    if (arrow && table) arrow->setScaleX(isOnFirstPage() ? 1 : -1);
}

// --- The goods

int TokenShop::numberOfCellsInTableView(TableView*) {
    return hasTwoPages() ? 2 : 1;
}

Size TokenShop::cellSizeForTable(TableView*) {
    return pageSize;
}

TableViewCell* TokenShop::tableCellAtIndex(TableView* view, int page) {
    constexpr int columns = 3;
    constexpr float columnWidth = 220, upperRow = 325, lowerRow = 105;
    TableViewCell* cell = emptyCell(view);
    const int first = page * goodsPerPage;
    const int end = std::min(first + goodsPerPage, static_cast<int>(goods.size()));
    for (int i = first; i < end; ++i) {
        Node* slot = createSlot(goods[i]);
        const int onPage = i - first;
        slot->setTag(i);
        slot->setPosition(look().firstColumn + columnWidth * static_cast<float>(onPage % columns),
                          onPage < columns ? upperRow : lowerRow);
        cell->addChild(slot);
    }
    return cell;
}

Node* TokenShop::createSlot(const Goods& offer) {
    auto* game = CGameData::getInstance();
    Node* slot = Layouts::load(look().slot);
    setPicture(slot, "Image_DJ", game->getImageFromName(offer.thing).name);
    setText(slot, "Text_1", game->getNameFromItemMap(offer.thing));
    setText(slot, "count", format(textOf("key510"), offer.thing.count));  // "x%d"
    setShown(slot, "count", offer.thing.count > 1);
    Node* price = setText(slot, "Text_DB", std::to_string(offer.price));
    if (price && tokens() < offer.price) price->setColor(tooExpensive);
    constexpr const char* lockText = "Text_1_0";  // shown instead of the price; only one of the shops has it
    if (findIfAny(slot, lockText)) {
        const bool isLocked = !offer.lock.empty();
        setText(slot, lockText, offer.lock);
        setShown(slot, lockText, isLocked);
        for (const char* part : {"Image_DB", "Text_DB"}) setShown(slot, part, !isLocked);
    }
    return slot;
}

void TokenShop::tableCellTouchedByPoint(TableView*, TableViewCell* page, Touch* touch) {
    const Vec2 touched = page->convertToNodeSpace(touch->getLocation());
    for (Node* slot : page->getChildren()) {
        Node* board = findIfAny(slot, "Image_TZGQ");
        if (!board) continue;
        const Size size = board->getContentSize();
        const Vec2 corner = slot->getPosition() - Vec2(size.width, size.height) / 2;
        if (Rect(corner, size).contains(touched)) return WillBuyGoods(slot->getTag());
    }
}

// --- Buying

void TokenShop::WillBuyGoods(int index) {
    if (index < 0 || index >= std::ssize(goods)) return;
    const Goods chosen = goods[index];
    if (!isCard(chosen.thing.name)) return buyIfPossible(chosen);
    shownCard = chosen;
    // The pop-up shows the price on its button.
    CGameData::getInstance()->buyingItem = {look().token, chosen.price, ""};
    const int cardNumber = std::atoi(chosen.thing.name.c_str());
    addChild(Cardmoreinfolayer::create(cardNumber, Cardmoreinfolayer::OfShop, nullptr), popupZ);
}

// Runs when the player taps "Buy" in the pop-up with the card's details.
void TokenShop::WillBuyCard(Ref*) {
    if (shownCard) buyIfPossible(*std::exchange(shownCard, {}));
}

void TokenShop::buyIfPossible(const Goods& chosen) {
    if (!chosen.lock.empty()) return showMessage(textOf("key534"));  // "Your reputation in this city is ..."
    if (tokens() < chosen.price) return showMessage(textOf(look().tooPoor));
    buy(chosen);
}

// Called after a purchase. `thing` contains the id of the goods.
void TokenShop::takeAnswer(Ref* thing) {
    const auto* id = dynamic_cast<TextObject*>(thing);
    if (id && isCard(id->getText())) {
        addChild(GetNewCardLayer::create({{id->getText(), 1, "card"}}, GetNewCardLayer::Award), popupZ);
    } else {
        showMessage(textOf(look().bought));
    }
    initCityUI();
    table->reloadData();
}

void TokenShop::showMessage(const std::string& words) {
    auto* message = TIPLayer::create(words, TIPLayer::Tip);
    addChild(message, popupZ);
    protectGoodsFromSecondTap(message);
}

// Makes the message receive all taps on the goods. Players often close it with a double tap, and the second
// tap must not buy anything. The engine ignores a quick second tap if another node has received the first
// one.
void TokenShop::protectGoodsFromSecondTap(Node* message) {
    auto* tapBlocker = swallowTouches(message);
    tapBlocker->isTappedAt = [this](Vec2 place) {
        return table && Rect({}, table->getViewSize()).contains(table->convertToNodeSpace(place));
    };
}
