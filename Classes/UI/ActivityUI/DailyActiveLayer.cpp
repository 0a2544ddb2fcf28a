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
#include "engine/scene/Touch.h"
#include "engine/ui/Text.h"

namespace {

constexpr int frameZ = 1, pageZ = 2;  // pop-ups of a page cover the menu, the lamp and the top bar
constexpr float menuStep = 80;

struct MenuEntry {
    const char *button, *mark, *text, *textKey;
};
constexpr MenuEntry menu[] = {{"btn_KZH", "Image_KZHY", "Text_KZH", "key14"},
                              {"btn_YY", "Image_YYY", "Text_YY", "key15"},
                              {"btn_SC", "Image_SCY", "Text_SC", "key786"},
                              {"btn_JL", "Image_JLY", "Text_JL", "key787"}};

}  // namespace

DailyActiveLayer* DailyActiveLayer::create() {
    return make<DailyActiveLayer>();
}

bool DailyActiveLayer::init() {
    if (!Layer::init()) return false;
    auto* touches = swallowTouches(this);
    Node* ground = bgActNodeCreate("KFLB.csb", true);
    addChild(ground);
    Node* left = find(ground, "KFLB_L");
    Node* right = find(ground, "KFLB_R1");
    if (!left || !right) return false;

    signIn = SignInPage::create(left->getPosition());
    gifts = GiftPage::create(right->getPosition());
    pages = {signIn.get(), gifts.get(), createPurchasePage(left->getPosition()), DrawAwardPage::create()};
    for (Node* page : pages) addChild(page, pageZ);
    addMenu(left->getPosition());
    addTopBar();
    Lamp* lamp = Lamp::create(find(this, "Image_DL"));
    addChild(lamp, frameZ);
    touches->onTouchBegan = [lamp](Touch* touch, Event*) {
        lamp->touch(touch->getLocation());
        return true;
    };
    showPage(SignIn);
    NotificationCenter::getInstance()->addObserver(this, &DailyActiveLayer::newDay, "cmd_newday");
    return true;
}

void DailyActiveLayer::newDay(Ref*) {
    signIn->showDays();
    gifts->showDays();
}

// The menu hides events that are over, and the offer for a purchase if the app cannot take payments. The
// entries below them move up.
void DailyActiveLayer::addMenu(Vec2 place) {
    Node* column = addLayout(this, "KFLB_L.csb", frameZ);
    leftShow(column, place - Vec2(188, 0), place);
    for (int page = SignIn; page < Count; ++page) {
        const MenuEntry& entry = menu[page];
        setText(column, entry.text, textOf(entry.textKey));
        marks.add(find(column, entry.mark), find(column, entry.text));
        bindClick(column, entry.button, [this, page](Ref*) { showPage(page); });
    }
    marks.start(SignIn);
    menuPanels = column;
    markOpenRewards(0);
    schedule(&DailyActiveLayer::markOpenRewards, 0.2f);

    const auto* game = CGameData::getInstance();
    const bool isAvailable[] = {true, !game->newServerGift.days.empty(),
                                game->firstChargeAward && ThirdSdkMgr::canPay(), !game->gachaRewards.empty()};
    float up = 0;
    for (int page = Gifts; page < Count; ++page) {
        Node* panel = find(column, format("Panel_%d", page));
        if (!panel) continue;
        panel->setVisible(isAvailable[page]);
        panel->setPosition(panel->getPosition() + Vec2(0, up));
        if (!isAvailable[page]) up += menuStep;
    }
}

void DailyActiveLayer::markOpenRewards(float) {
    const auto* game = CGameData::getInstance();
    const auto isReached = [](const GachaReward& tier) {
        return !tier.hasGot && tier.nowValue >= tier.value;
    };
    const bool hasReward[] = {game->signValue.canSignToday,
                              !game->newServerGift.days.empty() && !game->newServerGift.hasGot, false,
                              std::ranges::any_of(game->gachaRewards, isReached)};
    for (int page = SignIn; page < Count; ++page)
        setShown(find(menuPanels.get(), format("Panel_%d", page)), "waiting", hasReward[page]);
}

void DailyActiveLayer::addTopBar() {
    Node* bar = addLayout(this, "KFLB_UP.csb", frameZ);
    topShow(bar, {0, 846}, {0, 750}, true);
    setMoneyText(find<Text>(bar, "Text_JB"));
    setDiamondText(find<Text>(bar, "Text_ZUAN"));
    int tag = 0;
    for (const char* more : {"btn_JB", "btn_ZUAN"}) {
        Widget* button = bindQuietClick(bar, more, [this](Ref* sender) { addBntCallback(sender); });
        if (button) button->setTag(tag++);
    }
    bindClick(bar, "bnt_FH", [](Ref*) { SceneManager::getInctanse()->RunScece(Stage::Hub); });
}

void DailyActiveLayer::showPage(int page) {
    for (int i = SignIn; i < Count; ++i) pages[static_cast<size_t>(i)]->setVisible(i == page);
    marks.choose(page);
}

Node* DailyActiveLayer::createPurchasePage(Vec2 place) {
    Node* page = Node::create();
    Node* layout = addLayout(page, "ShouChong.csb");
    layout->setPosition(place);
    setText(layout, "Text_CZ", textOf("key819"));
    bindClick(layout, "btn_CZ", [](Ref*) { openShop(ShopTab::Diamonds); });
    return page;
}
