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
#include "engine/ui/Text.h"

namespace {

constexpr int frameZ = 1, pageZ = 2;  // pop-ups of a page cover the menu, the lamp and the top bar

const CGameData& game() {
    return *CGameData::getInstance();
}

struct DailyEvent {
    const char *button, *mark, *text, *textKey;  // the event's menu entry
    bool (*isAvailable)();
    bool (*hasReward)();  // the player can claim something
};

// In the order of `DailyActiveLayer::Page`.
constexpr DailyEvent events[] = {
    {.button = "btn_KZH",
     .mark = "Image_KZHY",
     .text = "Text_KZH",
     .textKey = "key14",  // "Daily sign-in"
     .isAvailable = [] { return true; },
     .hasReward = [] { return game().signValue.canSignToday; }},
    {.button = "btn_YY",
     .mark = "Image_YYY",
     .text = "Text_YY",
     .textKey = "key15",  // "Launch gift"
     .isAvailable = [] { return !game().newServerGift.days.empty(); },
     .hasReward = [] { return !game().newServerGift.hasGot; }},
    {.button = "btn_SC",
     .mark = "Image_SCY",
     .text = "Text_SC",
     .textKey = "key786",  // "First top-up"
     .isAvailable = [] { return game().firstChargeAward && ThirdSdkMgr::canPay(); },
     .hasReward = [] { return false; }},
    {.button = "btn_JL",
     .mark = "Image_JLY",
     .text = "Text_JL",
     .textKey = "key787",  // "Draw rewards"
     .isAvailable = [] { return !game().gachaRewards.empty(); },
     .hasReward = [] { return std::ranges::any_of(game().gachaRewards, DrawAwardPage::canBeClaimed); }},
};
static_assert(std::size(events) == DailyActiveLayer::Count);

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

    pages[SignIn] = SignInPage::create(left->getPosition());
    pages[Gifts] = GiftPage::create(right->getPosition());
    pages[FirstPurchase] = createPurchasePage(left->getPosition());
    pages[Draws] = DrawAwardPage::create();
    for (Node* page : pages) addChild(page, pageZ);
    addMenu(left->getPosition());
    addTopBar();
    TouchListener* touches = swallowTouches(this);
    Lamp::hang(this, find(this, "Image_DL"), touches, frameZ);  // flares up when it is touched
    showPage(SignIn);
    return true;
}

// --- The menu

void DailyActiveLayer::addMenu(Vec2 place) {
    menu = addLayout(this, "KFLB_L.csb", frameZ);
    constexpr float menuWidth = 188;
    leftShow(menu, place - Vec2(menuWidth, 0), place);
    for (int page = 0; page < Count; ++page) {
        const DailyEvent& event = events[page];
        Node* text = setText(menu, event.text, textOf(event.textKey));
        selection.add(find(menu.get(), event.mark), text);
        bindClick(menu, event.button, [this, page](Ref*) { showPage(page); });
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
    for (int page = 0; page < Count; ++page) {
        const bool isAvailable = events[page].isAvailable();
        Node* panel = panelOf(page);
        if (!panel) continue;
        panel->setVisible(isAvailable);
        panel->setPositionY(panel->getPositionY() + gap);
        if (!isAvailable) gap += distance;
    }
}

void DailyActiveLayer::showRedDots(float) {
    constexpr const char* redDot = "waiting";
    for (int page = 0; page < Count; ++page)
        setShown(panelOf(page), redDot, events[page].isAvailable() && events[page].hasReward());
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
    for (int i = 0; i < Count; ++i) pages[i]->setVisible(i == page);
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
