// The screen with the daily events. A menu on the left switches between the pages of the events. A red dot
// marks each page on which the player can claim a reward.

#include "UI/ActivityUI/DailyActiveLayer.h"

#include <algorithm>

#include "Parse/CGameData.h"
#include "Platform/ThirdSdkMgr.h"
#include "SceneManager.h"
#include "UI/ActivityUI/DrawAwardPage.h"
#include "UI/ActivityUI/GiftPage.h"
#include "UI/ActivityUI/SignInPage.h"
#include "UI/Lamp.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/Text.h"

namespace {

constexpr int frameZ = 1, pageZ = 2;  // pop-ups of a page cover the menu, the lamp and the top bar

// The widgets of an entry in the menu.
struct MenuEntry {
    int page;
    const char *button, *mark, *text, *textKey;
};

}  // namespace

DailyActiveLayer* DailyActiveLayer::create() {
    return make<DailyActiveLayer>();
}

bool DailyActiveLayer::init() {
    if (!Layer::init()) return false;
    Node* ground = addBackground("KFLB.csb");
    Node* left = find(ground, "KFLB_L");
    Node* right = find(ground, "KFLB_R1");
    if (!left || !right) return false;

    signIn = SignInPage::create(left->getPosition());
    gifts = GiftPage::create(right->getPosition());
    pages[SignIn] = signIn.get();
    pages[Gifts] = gifts.get();
    pages[FirstPurchase] = createPurchasePage(left->getPosition());
    pages[Draws] = DrawAwardPage::create();
    for (Node* page : pages) addChild(page, pageZ);
    addMenu(left->getPosition());
    addTopBar();
    TouchListener* touches = swallowTouches(this);
    Lamp::hang(this, find(this, "Image_DL"), touches, frameZ);  // flares up when it is touched
    showPage(SignIn);
    NotificationCenter::getInstance()->addObserver(this, &DailyActiveLayer::newDay, "cmd_newday");
    return true;
}

void DailyActiveLayer::newDay(Ref*) {
    signIn->showDays();
    gifts->showDays();
}

// --- The menu

bool DailyActiveLayer::isAvailable(int page) {
    const auto* game = CGameData::getInstance();
    switch (page) {
        case Gifts: return !game->newServerGift.days.empty();
        case FirstPurchase: return game->firstChargeAward && ThirdSdkMgr::canPay();
        case Draws: return !game->gachaRewards.empty();
        default: return true;
    }
}

bool DailyActiveLayer::hasReward(int page) {
    const auto* game = CGameData::getInstance();
    const auto canBeClaimed = [](const GachaReward& tier) {
        return !tier.hasGot && tier.nowValue >= tier.value;
    };
    switch (page) {
        case SignIn: return game->signValue.canSignToday;
        case Gifts: return !game->newServerGift.hasGot;
        case Draws: return std::ranges::any_of(game->gachaRewards, canBeClaimed);
        default: return false;
    }
}

void DailyActiveLayer::addMenu(Vec2 place) {
    constexpr MenuEntry entries[] = {
        {SignIn, "btn_KZH", "Image_KZHY", "Text_KZH", "key14"},       // "Daily sign-in"
        {Gifts, "btn_YY", "Image_YYY", "Text_YY", "key15"},           // "Launch gift"
        {FirstPurchase, "btn_SC", "Image_SCY", "Text_SC", "key786"},  // "First top-up"
        {Draws, "btn_JL", "Image_JLY", "Text_JL", "key787"}};         // "Draw rewards"
    menu = addLayout(this, "KFLB_L.csb", frameZ);
    constexpr float menuWidth = 188;
    leftShow(menu, place - Vec2(menuWidth, 0), place);
    for (const MenuEntry& entry : entries) {
        Node* text = setText(menu, entry.text, textOf(entry.textKey));
        selection.add(find(menu.get(), entry.mark), text);
        bindClick(menu, entry.button, [this, page = entry.page](Ref*) { showPage(page); });
    }
    selection.start(SignIn);
    showRedDots(0);
    constexpr float secondsBetweenChecks = 0.2f;  // rewards can be claimed or become available at any time
    schedule(&DailyActiveLayer::showRedDots, secondsBetweenChecks);
    closeGaps();
}

Node* DailyActiveLayer::panelOf(int page) const {
    return find(menu.get(), format("Panel_%d", page));
}

// Hides events that are over, and the offer for a purchase if the app cannot take payments. The entries below
// them move up.
void DailyActiveLayer::closeGaps() {
    constexpr float distance = 80;
    float gap = 0;
    for (int page = Gifts; page < Count; ++page) {
        Node* panel = panelOf(page);
        if (!panel) continue;
        panel->setVisible(isAvailable(page));
        panel->setPositionY(panel->getPositionY() + gap);
        if (!isAvailable(page)) gap += distance;
    }
}

void DailyActiveLayer::showRedDots(float) {
    constexpr const char* redDot = "waiting";
    for (int page = SignIn; page < Count; ++page)
        setShown(panelOf(page), redDot, isAvailable(page) && hasReward(page));
}

void DailyActiveLayer::addTopBar() {
    Node* bar = addLayout(this, "KFLB_UP.csb", frameZ);
    dropTopBar(bar);
    setMoneyText(find<Text>(bar, "Text_JB"));
    setDiamondText(find<Text>(bar, "Text_ZUAN"));
    bindQuietClick(bar, "btn_JB", [](Ref*) { openShop(ShopTab::Gold); });
    bindQuietClick(bar, "btn_ZUAN", [](Ref*) { openShop(ShopTab::Diamonds); });
    bindClick(bar, "bnt_FH", [](Ref*) { SceneManager::getInctanse()->RunScece(Stage::Hub); });
}

// --- The pages

void DailyActiveLayer::showPage(int page) {
    for (int i = SignIn; i < Count; ++i) pages[i]->setVisible(i == page);
    selection.choose(page);
}

Node* DailyActiveLayer::createPurchasePage(Vec2 place) {
    Node* page = Node::create();
    Node* layout = addLayout(page, "ShouChong.csb");
    layout->setPosition(place);
    setText(layout, "Text_CZ", textOf("key819"));  // "Top up"
    bindClick(layout, "btn_CZ", [](Ref*) { openShop(ShopTab::Diamonds); });
    return page;
}
