// The base class of all screens and pop-ups. This file contains the message boxes, and the events that can
// occur on any screen: rewards and the start of a new day. The folder `Base` contains the rest: panels,
// lists, amounts of money, the back key, buying stamina, and drawing.

#include "UI/UIBaseLayer.h"

#include "Parse/CGameData.h"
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

namespace {

constexpr int awardZ = 20002, reminderZ = 100000;  // both are below `messageBoxZ`

// Adds a box that covers the whole screen, even if the parent is not at the screen's origin.
void addBox(Node* parent, Node* box) {
    box->setPosition(parent->convertToNodeSpace({}));
    parent->addChild(box, messageBoxZ);
}

}  // namespace

UIBaseLayer::UIBaseLayer() {
    initBaseData();
}

UIBaseLayer::~UIBaseLayer() {
    log("UIBaseLayer release");
}

void UIBaseLayer::initBaseData() {
    setTopNode(nullptr);
    setDownNode(nullptr);
    setRightNode(nullptr);
    setLeftNode(nullptr);
    setMidNode(nullptr);
    setTableNode(nullptr);
    setMoneyText(nullptr);
    setDiamondText(nullptr);
    setHeroSoulText(nullptr);
}

void UIBaseLayer::onEnterTransitionDidFinish() {
    Layer::onEnterTransitionDidFinish();
    schedule(&UIBaseLayer::updateMDH);       // keeps the displayed gold, diamonds and hero souls up to date
    schedule(&UIBaseLayer::loginAwardShow);  // opens the next reward when nothing covers the screen
    schedule(&UIBaseLayer::followDay, 1);
    NotificationCenter::getInstance()->addObserver(this, &UIBaseLayer::returnPanels,
                                                   "cmd_connecterrornotback");  // a refused request
}

void UIBaseLayer::onExit() {
    Layer::onExit();
    m_exitCallback = nullptr;
    unschedule(&UIBaseLayer::updateMDH);
    unschedule(&UIBaseLayer::loginAwardShow);
    unschedule(&UIBaseLayer::followDay);
    NotificationCenter::getInstance()->removeAllObservers(this);
}

// --- The owner of this screen or pop-up

void UIBaseLayer::ADDUITarget(Callback callback) {
    if (callback) m_uiCallback = callback;
}

void UIBaseLayer::UICallbackTarget() {
    m_uiCallback(nullptr);
}

void UIBaseLayer::AcceptGuider(FunctionGuide*) {
    log("UIBaseLayer::AcceptGuider");
}

// --- While the screen is open

// Opens the next reward or, after the last one, the special offer of cards. The offer only opens in the hub,
// because it sends players who cannot pay to the shop, which it must not cover.
void UIBaseLayer::loginAwardShow(float) {
    const auto* scenes = SceneManager::getInctanse();
    const auto* game = CGameData::getInstance();
    if (scenes->m_curLayer != this || delaysRewards()) return;
    if (!game->loginAwards.empty()) {
        getParent()->addChild(RewardUI::next(), awardZ);
    } else if (game->recommendCardPrice > 0 && scenes->m_curStage == Stage::Hub) {
        getParent()->addChild(RecommendCard::create(), awardZ);
    }
}

// True if something covers the screen: a pop-up, a request that waits for its reply, or the words of a guide.
bool UIBaseLayer::delaysRewards() const {
    const auto* guide = MaskLayer::getInstance();
    return !isUncovered(this) || guide->guideDialogue || guide->storyDialogue;
}

void UIBaseLayer::followDay(float) {
    const bool isCurrentScreen = SceneManager::getInctanse()->m_curLayer == this;
    if (isCurrentScreen && CGameData::getInstance()->beginNewDay()) post("cmd_newday");
}

void UIBaseLayer::showDailyTask(Ref*) {
    if (!CGameData::getInstance()->remindTaskList.empty()) addChild(TaskRemindLayer::create(), reminderZ);
}

// --- Message boxes

void UIBaseLayer::CreateTIPLayer(std::string text) {
    CreateTIPLayer(text, nullptr, TIPLayer::Tip);
}

void UIBaseLayer::CreateTIPLayer(std::string text, Callback ok, int type, Callback quit) {
    auto* box = TIPLayer::create(text, type);
    box->ADDUITarget(ok);
    box->ADDUIQuitTarget(quit);
    addBox(this, box);
}

// Celebrates items that the player has received. Without items, no list opens, and `ok` does not run.
void UIBaseLayer::CreateTIPLayer(std::vector<itemMap> items, Callback ok) {
    if (items.empty()) return;
    auto* list = RewardTipLayer::create(items, RewardTipLayer::Celebrates);
    list->ADDUITarget(ok);
    list->ADDUIQuitTarget(ok);  // the player can also close the list with a tap outside it
    addBox(this, list);
}

// Shows items that the player does not receive now, such as possible rewards.
void UIBaseLayer::CreateTIPLayer(std::vector<itemMap> items, std::string title, Callback ok) {
    if (items.empty()) return;
    auto* list = RewardTipLayer::create(items, RewardTipLayer::OnlyShows);
    list->ADDUITarget(ok);
    addBox(this, list);
    list->SetTitle(title);
}
