#include "UI/UIBaseLayer.h"

#include <algorithm>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/DataAnalysis.h"
#include "SceneManager.h"
#include "UI/Awards/RecommendCard.h"
#include "UI/Awards/RewardUI.h"
#include "UI/HelpUILayer/RewardTipLayer.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "UI/Tasks/TaskRemindLayer.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/ui/TableView.h"
#include "engine/ui/Text.h"

namespace {

// From bottom to top. The cover is above the panels, but below pop-ups that open after the exit.
constexpr int exitCoverZ = 999, awardZ = 20002, reminderZ = 100000, boxZ = 2000000;
constexpr float overshoot = 20;  // how far things that slide in go past their final position
constexpr Vec2 fromLeft{overshoot, 0}, fromRight{-overshoot, 0};
constexpr float screenWidth = 1334;
constexpr int rowActionTag = 1334;  // of the action that slides in a row; not related to the width
constexpr float secondsPerCount = 0.1f;
constexpr double fallingFactor = 0.15;  // see `Currency::risingFactor`
constexpr float counterWidth = 88;
constexpr const char* requestRefused = "cmd_connecterrornotback";

// Adds a box that covers the whole screen, even if the parent is not at the screen's origin.
void addBox(Node* part, Node* box) {
    box->setPosition(part->convertToNodeSpace({}));
    part->addChild(box, boxZ);
}

void slide(Node* node, Vec2 to, ActionInterval* fade) {
    node->runAction(fade);
    node->runAction(easeIn(moveTo(0.15f, to), 3));
}

// Moves a side panel a little past its final position and back.
void swingIn(Node* node, Vec2 from, Vec2 to, Vec2 swing) {
    if (!node) return;
    node->setPosition(from);
    node->runAction(fadeIn(0.25f));
    node->runAction(sequence(easeIn(moveTo(0.15f, to + swing), 3), moveTo(0.1f, to)));
}

// Moves a side panel a little further in first, and then out.
void swingOut(Node* node, Vec2 to, Vec2 swing) {
    const Vec2 inward = node->getPosition() + swing;
    node->runAction(sequence(moveTo(0.05f, inward), easeIn(moveTo(0.15f, to), 3)));
}

}  // namespace

UIBaseLayer::UIBaseLayer() = default;

UIBaseLayer::~UIBaseLayer() {
    log("UIBaseLayer release");
}

void UIBaseLayer::onEnterTransitionDidFinish() {
    Layer::onEnterTransitionDidFinish();
    schedule(&UIBaseLayer::updateMDH);       // counts the shown gold, diamonds and souls up or down
    schedule(&UIBaseLayer::loginAwardShow);  // opens the next reward when the screen is free
    schedule(&UIBaseLayer::followDay, 1);
    NotificationCenter::getInstance()->addObserver(this, &UIBaseLayer::returnPanels, requestRefused);
}

void UIBaseLayer::onExit() {
    Layer::onExit();
    m_exitCallback = nullptr;
    unschedule(&UIBaseLayer::updateMDH);
    unschedule(&UIBaseLayer::loginAwardShow);
    unschedule(&UIBaseLayer::followDay);
    NotificationCenter::getInstance()->removeAllObservers(this);
}

// --- Message boxes and rewards

void UIBaseLayer::ADDUITarget(Callback callback) {
    if (callback) m_uiCallback = callback;
}

void UIBaseLayer::UICallbackTarget() {
    m_uiCallback(nullptr);
}

void UIBaseLayer::CreateTIPLayer(std::string text) {
    CreateTIPLayer(text, nullptr, TIPLayer::Tip);
}

void UIBaseLayer::CreateTIPLayer(std::string text, Callback ok, int type, Callback quit) {
    auto* box = TIPLayer::create(text, type);
    box->ADDUITarget(ok);
    box->ADDUIQuitTarget(quit);
    addBox(this, box);
}

void UIBaseLayer::CreateTIPLayer(std::vector<itemMap> items, Callback ok) {
    if (items.empty()) return;
    auto* list = RewardTipLayer::create(items, RewardTipLayer::Celebrates);
    list->ADDUITarget(ok);
    list->ADDUIQuitTarget(ok);  // a tap outside the button closes the list, too
    addBox(this, list);
}

void UIBaseLayer::CreateTIPLayer(std::vector<itemMap> items, std::string title, Callback ok) {
    if (items.empty()) return;
    auto* list = RewardTipLayer::create(items, RewardTipLayer::OnlyShows);
    list->ADDUITarget(ok);
    addBox(this, list);
    list->SetTitle(title);
}

// True if something covers the screen, so rewards have to wait.
bool UIBaseLayer::isShowingGain() const {
    const auto* guide = MaskLayer::getInstance();
    return !isFree(this) || guide->guideDialogue || guide->storyDialogue;
}

void UIBaseLayer::AcceptGuider(FunctionGuide*) {
    log("UIBaseLayer::AcceptGuider");
}

// Opens the next reward. If none is left, it opens the special offer of cards, but only in the hub: a player
// who lacks the diamonds for it first goes to the shop, and the offer must not cover the shop.
void UIBaseLayer::loginAwardShow(float) {
    const auto* game = CGameData::getInstance();
    const auto* scenes = SceneManager::getInctanse();
    const bool hasReward = !game->loginAwards.empty();
    const bool hasOffer = game->recommendCardPrice > 0 && scenes->m_curStage == Stage::Hub;
    if (scenes->m_curLayer != this || (!hasReward && !hasOffer) || isShowingGain()) return;
    Node* next = hasReward ? RewardUI::next() : static_cast<Node*>(RecommendCard::create());
    getParent()->addChild(next, awardZ);
}

void UIBaseLayer::followDay(float) {
    const bool isScreen = SceneManager::getInctanse()->m_curLayer == this;
    if (isScreen && CGameData::getInstance()->beginNewDay()) post("cmd_newday");
}

void UIBaseLayer::showDailyTask(Ref*) {
    if (CGameData::getInstance()->remindTaskList.empty()) return;
    auto* reminder = TaskRemindLayer::create();
    reminder->ignoreAnchor(false);
    reminder->setAnchorPoint({0, 0});
    reminder->setPosition(0, 0);
    addChild(reminder, reminderZ);
}

// --- Stamina and shop

void UIBaseLayer::bindBuyButton(Node* root, const std::string& name, BuyButton purchase) {
    Widget* button = bindQuietClick(root, name, [this](Ref* sender) { addBntCallback(sender); });
    if (button) button->setTag(purchase);
}

void UIBaseLayer::addBntCallback(Ref* button) {
    switch (static_cast<Node*>(button)->getTag()) {
        case BuyGold: return openShop(ShopTab::Gold);
        case BuyDiamonds: return openShop(ShopTab::Diamonds);
        case BuyStamina: return offerStamina();
        default: return;
    }
}

void UIBaseLayer::offerStamina() {
    if (CGameData::getInstance()->staminaPricesLeft().empty()) {
        return CreateTIPLayer(textOf("key637"));  // "No more stamina for sale today. More tomorrow!"
    }
    CreateTIPLayer("", {this, &UIBaseLayer::BuyStatima}, TIPLayer::BuyStamina);
}

void UIBaseLayer::BuyStatima(Ref*) {
    auto* game = CGameData::getInstance();
    const auto prices = game->staminaPricesLeft();
    if (prices.empty()) {  // unexpected, because `offerStamina` has checked this
        log("%s function:%s line:%d", __FILE__, __func__, __LINE__);
        return CreateTIPLayer(textOf("key637"));  // "No more stamina for sale today. More tomorrow!"
    }
    const int price = prices.front();
    if (game->myMaster->diamond < price) {
        return CreateTIPLayer("", {this, &UIBaseLayer::GoToStore}, TIPLayer::NoDiamonds);
    }
    DataAnalysis::getInstance()->ConsumeItem("diamond", 1, price);
    RequestData::getInstance()->send_BuyStamina({this, &UIBaseLayer::UpdeStaminaText});
}

void UIBaseLayer::GoToStore(Ref*) {
    openShop(ShopTab::Diamonds);
}

void UIBaseLayer::UpdeStaminaText(Ref*) {}  // screens that show the stamina override this

// --- The back key

void UIBaseLayer::addKeyboard() {
    auto* listener = KeyListener::create();
    listener->onKeyReleased = [this](int keyCode, Event* event) { onKeyReleased(keyCode, event); };
    addListener(listener);
}

void UIBaseLayer::onKeyReleased(int keyCode, Event*) {
    auto* game = CGameData::getInstance();
    // Escape closes the box, as usual on computers. While it is open, the back key of a phone does nothing.
    if (keyCode == KeyListener::escapeKey && m_leaveBox) return m_leaveBox->cancel();
    const bool isBack = keyCode == KeyListener::backKey || keyCode == KeyListener::escapeKey;
    if (!isBack || game->exitDialogShown) return;
    game->exitDialogShown = true;
    auto* box = TIPLayer::create(textOf("key636"), TIPLayer::CancelAndOk);  // "Do you want to leave the ..."
    m_leaveBox = box;
    box->ADDUITarget({this, &UIBaseLayer::exitGame});
    box->ADDUIQuitTarget({this, &UIBaseLayer::quitExitGame});
    // The scene is the parent, so that the box also covers rewards and the overlay that waits for a reply.
    Director::getInstance()->getRunningScene()->addChild(box, boxZ);
    // If the screen changes, the box disappears without an answer. The back key must work again then.
    box->onLeave([] { CGameData::getInstance()->exitDialogShown = false; });
}

void UIBaseLayer::exitGame(Ref*) {
    Director::getInstance()->end();
}
void UIBaseLayer::quitExitGame(Ref*) {
    CGameData::getInstance()->exitDialogShown = false;
}

// --- Panels

void UIBaseLayer::setTableNode(TableView* table) {
    m_tableNode = table;
}

void UIBaseLayer::topShow(Node* node, Vec2 from, Vec2 to, bool animate) {
    setTopNode(node);
    m_topPos = from;
    releaseTouches();
    if (!node || !animate) return;
    node->setPosition(from);
    slide(node, to, fadeIn(0.15f));
}

void UIBaseLayer::dropTopBar(Node* bar, Vec2 place) {
    constexpr Vec2 barHeight{0, 96};
    topShow(bar, place + barHeight, place);
}

void UIBaseLayer::downShow(Node* node, Vec2 from, Vec2 to, bool animate) {
    setDownNode(node);
    m_downPos = from;
    if (!node || !animate) return;
    node->setPosition(from);
    slide(node, to, fadeIn(0.15f));
}

void UIBaseLayer::leftShow(Node* node, Vec2 from, Vec2 to) {
    setLeftNode(node);
    m_leftPos = from;
    swingIn(node, from, to, fromLeft);
}

void UIBaseLayer::rightShow(Node* node, Vec2 from, Vec2 to) {
    setRightNode(node);
    m_rightPos = from;
    swingIn(node, from, to, fromRight);
}

void UIBaseLayer::midShow(Node* node) {
    setMidNode(node);
    if (node) fadeInAction(node, 0.2f);
}

void UIBaseLayer::tableViewCellShow(TableView* table, TableViewCell* cell, float extent, bool horizontal,
                                    bool animate) {
    if (m_isCellShown) return;
    setTableNode(table);
    if (!animate || extent <= 0) return;
    const Size view = table->getViewSize();
    const int lastVisible = static_cast<int>((horizontal ? view.width : view.height) / extent);
    if (cell->getIdx() <= lastVisible) slideInContent(cell, horizontal);
    m_isCellShown = cell->getIdx() >= lastVisible;
}

// Slides in the children of a cell from the right edge of the screen, each cell a little later than the
// previous one.
void UIBaseLayer::slideInContent(TableViewCell* cell, bool isColumn) {
    const float delay = static_cast<float>(cell->getIdx()) * (isColumn ? 0.15f : 0.1f);
    for (Node* child : cell->getChildren()) {
        const Vec2 place = placeInRow(child);
        child->stopActionByTag(rowActionTag);
        child->setPosition(screenWidth, place.y);
        auto* entrance = sequence(wait(delay), moveTo(isColumn ? 0.08f : 0.05f, place - Vec2(overshoot, 0)),
                                  moveTo(0.1f, place));
        entrance->setTag(rowActionTag);
        child->runAction(entrance);
    }
}

void UIBaseLayer::slideInRow(TableView* list, TableViewCell* row, float height) {
    tableViewCellShow(list, row, height, false, true);
}

void UIBaseLayer::slideInColumn(TableView* list, TableViewCell* column, float width) {
    tableViewCellShow(list, column, width, true, true);
}

// Returns the final position of a row's content. If the list is reloaded while the rows slide in, the content
// is still on its way, so its current position would be wrong.
Vec2 UIBaseLayer::placeInRow(Node* content) {
    std::erase_if(m_rows, [](const Placed& one) { return !one.node; });
    auto known = std::ranges::find(m_rows, content, [](const Placed& one) { return one.node.get(); });
    if (known != m_rows.end()) return known->place;
    m_rows.push_back({content, content->getPosition()});
    return content->getPosition();
}

void UIBaseLayer::exitLayer(Callback callback) {
    if (m_isExiting) return;
    m_isExiting = true;
    if (Ref* listener = callback.getTarget()) {  // a count that grows with each visit reveals a leak
        log("m_pListener now getReferenceCount() = %d", listener->getReferenceCount());
    }
    if (callback) m_exitCallback = callback;
    holdTouches();
    runAction(sequence(wait(slidePanelsOut() + 0.05f), call([this] {
                           m_isExiting = false;
                           m_exitCallback(this);
                       })));
}

// Returns how many seconds this takes.
float UIBaseLayer::slidePanelsOut() {
    m_departed.clear();
    if (Node* top = departing(getTopNode())) slide(top, m_topPos, fadeOut(0.15f));
    if (Node* down = departing(getDownNode())) slide(down, m_downPos, fadeOut(0.15f));
    if (Node* right = departing(getRightNode())) {
        fadeOutAction(right, 0.2f);
        swingOut(right, m_rightPos, fromRight);
    }
    if (Node* left = departing(getLeftNode())) {
        fadeOutAction(left, 0.2f);
        swingOut(left, m_leftPos, fromLeft);
    }
    if (Node* mid = departing(getMidNode())) fadeOutAction(mid, 0.2f);
    TableView* table = getTableNode();
    if (!table) return m_departed.empty() ? 0 : 0.2f;
    departing(table);
    table->setAnchorPoint({0.5f, 0.5f});
    table->runAction(sequence(wait(0.05f), scaleTo(0.1f, 1.1f), scaleTo(0.05f, 1.f),
                              call([this, table] { fadeOutAction(table, 0.15f); })));
    return 0.4f;
}

Node* UIBaseLayer::departing(Node* panel) {
    if (panel) m_departed.push_back({panel, panel->getPosition()});
    return panel;
}

// Slides the panels back in, because the server has refused the request and the player stays on the screen.
void UIBaseLayer::returnPanels(Ref*) {
    if (m_isExiting) return;
    releaseTouches();
    auto panels = std::exchange(m_departed, {});
    std::erase_if(panels, [](const Placed& one) { return !one.node || one.node->getOpacity() > 0; });
    if (panels.empty()) return;
    for (const Placed& one : panels) {
        one.node->setPosition(one.place);
        // The children of these two have not been faded out, so `backEnter` is enough for them.
        if (one.node == getTopNode() || one.node == getDownNode()) continue;
        one.node->setOpacity(255);
        fadeInAction(one.node, 0.2f);
    }
    backEnter(nullptr);
}

void UIBaseLayer::holdTouches() {
    if (m_exitCover) return;
    m_exitCover = Node::create();
    addChild(m_exitCover, exitCoverZ);
    swallowTouches(m_exitCover);
}

void UIBaseLayer::releaseTouches() {
    if (m_exitCover) m_exitCover->removeFromParent();
}

void UIBaseLayer::backEnter(Ref*) {
    releaseTouches();
    if (Node* top = getTopNode()) topShow(top, m_topPos, top->getPosition());
    if (Node* down = getDownNode()) downShow(down, m_downPos, down->getPosition());
    if (Node* right = getRightNode()) rightShow(right, m_rightPos, right->getPosition());
    if (Node* left = getLeftNode()) leftShow(left, m_leftPos, left->getPosition());
    if (Node* mid = getMidNode()) midShow(mid);
}

// --- Amounts that count up and down

std::array<UIBaseLayer::Currency, 3> UIBaseLayer::currencies() {
    const Master* player = CGameData::getInstance()->myMaster;
    return {{{m_moneyText, m_shownMoney, player ? player->coin : 0, 0.25},
             {m_diamondText, m_shownDiamond, player ? player->diamond : 0, 0.15},
             {m_heroSoulText, m_shownHeroSoul, player ? player->heroSoul : 0, 0.15}}};
}

void UIBaseLayer::bindCurrency(size_t which, Text* text) {
    Currency currency = currencies()[which];
    currency.text = text;
    if (!text) return;
    text->setString(std::to_string(currency.owned));
    currency.shown = currency.owned;
    fitCounters();
}

// Gives all amounts the same size, so that the longest one fits.
void UIBaseLayer::fitCounters() {
    float scale = 1;
    for (const Currency& currency : currencies()) {
        fitText(currency.text.get(), counterWidth);
        if (currency.text) scale = std::min(scale, currency.text->getScaleX());
    }
    for (const Currency& currency : currencies())
        if (currency.text) currency.text->setScale(scale);
}

void UIBaseLayer::setMoneyText(Text* text) {
    bindCurrency(0, text);
}
void UIBaseLayer::setDiamondText(Text* text) {
    bindCurrency(1, text);
}
void UIBaseLayer::setHeroSoulText(Text* text) {
    bindCurrency(2, text);
}

void UIBaseLayer::updateMDH(float) {
    auto all = currencies();
    const bool isOutdated = std::ranges::any_of(all, &Currency::isOutdated);
    if (isOutdated && m_isCounting) return;
    m_tickCount = 0;
    if (isOutdated) {
        m_isCounting = true;
        schedule(&UIBaseLayer::updateTextNum, secondsPerCount);
        return;
    }
    if (m_isCounting) unschedule(&UIBaseLayer::updateTextNum);
    m_isCounting = false;
    for (Currency& currency : all) currency.shown = currency.owned;
}

void UIBaseLayer::updateTextNum(float) {
    for (Currency& currency : currencies()) {
        if (!currency.isOutdated()) continue;
        const bool rises = currency.owned > currency.shown;
        const double gap = static_cast<double>(currency.owned) - currency.shown;
        const double step = gap * (rises ? currency.risingFactor : fallingFactor);
        long amount = static_cast<long>(currency.shown + step * m_tickCount);
        const bool isPastGoal = rises ? amount > currency.owned : amount < currency.owned;
        if (isPastGoal) amount = currency.shown = currency.owned;
        currency.text->setString(std::to_string(amount));
    }
    fitCounters();
    ++m_tickCount;
}
