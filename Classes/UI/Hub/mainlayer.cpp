// The hub: its layout and its buttons. The other parts of the class are in the files Hub*.cpp.
#include "UI/Hub/mainlayer.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/ThirdSdkMgr.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "Tools/AudioManager.h"
#include "UI/Chat/ChatLayer.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/Hub/MailLayer.h"
#include "UI/Hub/SystemSettiing.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Timeline.h"

namespace {

constexpr const char* layoutFile = "123.csb";
constexpr Vec2 screenCentre{667, 375};
constexpr float openingFrames = 55, lastLightFrame = 240;  // of the layout's animation
constexpr float framesPerSecond = 60, openingSeconds = openingFrames / framesPerSecond;
constexpr float secondsUntilRingTurns = 1;  // a little longer than the opening animation
constexpr float secondsBetweenClicks = 0.1f;

// The tags of the buttons. Apps that use the game as a library can pass buttons with these tags to
// `BtnCallBack`.
enum HubTag {
    Hero,
    Cards,
    Tasks,
    Packs,
    Coins = 6,
    Diamonds,
    Stamina,
    Chat,
    Shop,
    Settings = 13,
    Events,
    Friends,
    Chests = 17
};

// The animation of a pressed button: it grows, like all buttons, or turns like a card.
enum Press { Grows, Flips };

struct HubButton {
    const char* name;
    int tag;
    Press press;
};
constexpr const char *heroButton = "btn_ZJ", *taskButton = "btn_RW";
constexpr HubButton buttons[] = {
    {heroButton, Hero, Flips},   {"btn_TJ", Cards, Flips},   {taskButton, Tasks, Flips},
    {"btn_CK", Packs, Flips},    {"btn_QIAN", Coins, Grows}, {"btn_ZUAN", Diamonds, Grows},
    {"btn_TI", Stamina, Grows},  {"btn_LT", Chat, Grows},    {"btn_SC", Shop, Flips},
    {"btn_SZ", Settings, Grows}, {"btn_HD", Events, Flips},  {"btn_HYL", Friends, Flips},
    {"btn_TTBX", Chests, Grows}};
// These two buttons have handlers of their own.
constexpr const char *mailButton = "btn_YXAJ", *portraitButton = "btn_ZJBK";

// Opens a screen and starts its guide, unless the player has finished the guide.
void openWithGuide(enum_LyaerStage stage, const char* guide) {
    enableGuide(guide);
    SceneManager::getInctanse()->RunScece(stage);
}

}  // namespace

mainlayer* mainlayer::create() {
    return make<mainlayer>();
}

bool mainlayer::init() {
    if (!Layer::init()) return false;
    AudioManager::getInstance()->PlayBackgroundMusic("bgm_main.mp3");
    initcsb();
    updateSelf();
    return true;
}

void mainlayer::onEnterTransitionDidFinish() {
    UIBaseLayer::onEnterTransitionDidFinish();
    listenToRing();
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &mainlayer::newFuncCallBack, "cmd_newfuncopen");
    center->addObserver(this, &mainlayer::judgeRedDot, "cmd_reddotshow");  // the mailbox has closed
    center->addObserver(this, &mainlayer::judgeRedDot, "cmd_newday");
    center->addObserver(this, &mainlayer::newGuides, "cmd_newguides");
    schedule(&mainlayer::updateStamina, 1);
    schedule(&mainlayer::updateSelf, 1);           // the ladder chests
    ThirdSdkMgr::getInstance()->reportPayments();  // payments completed while the hub was closed
}

void mainlayer::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

// --- Layout

void mainlayer::initcsb() {
    Node* root = addLayout(this, layoutFile);
    panel = find(root, "Panel_tujian");
    playOpening(root);
    addScenery();
    auto* game = CGameData::getInstance();
    const bool isLadderLocked = game->myMaster->lv < game->openPvpLv;
    if (isLadderLocked) game->hubPageIndex = HubRing::Conquest;  // conquest is always open
    ring.collect(panel);
    callAfter(secondsUntilRingTurns, [this] { ringState = RingState::AtRest; });
    addHeader();
    chest.collect(panel);
    addButtons();
    judgeRedDot(nullptr);
    judgeNewFuncOpen();
}

// Plays the first part of the layout's animation, which opens the hub. Then repeats the second part, the
// lights.
void mainlayer::playOpening(Node* root) {
    Timeline* opening = playLayout(root, layoutFile);
    opening->play(0, openingFrames, false);
    callAfter(openingSeconds, [motion = WeakPtr<Timeline>(opening)] {
        if (motion) motion->play(openingFrames, lastLightFrame, true);
    });
    playSpine("interface_navigationeyes02", root, {.place = Vec2(324, 735), .isLight = true, .loops = true});
}

void mainlayer::addScenery() {
    Node* scenery = find(panel.get(), "Node_4");
    for (const char* part : {"scene_000_1_1", "scene_000_2_1", "scene_000_3_1"}) {
        playSpine(part, scenery, {.place = screenCentre, .isLight = true, .loops = true});
    }
}

void mainlayer::addButtons() {
    for (const HubButton& one : buttons) {
        auto* button = dynamic_cast<Button*>(
            bindQuietClick(panel, one.name, [this](Ref* sender) { BtnCallBack(sender); }));
        if (!button) continue;
        button->setTag(one.tag);
        if (one.press == Grows) continue;
        button->onTouch([this, button](Ref*, TouchPhase phase) {
            if (phase == TouchPhase::Began && ringState != RingState::Moving) pressedButton.start(button);
            if (phase == TouchPhase::Ended || phase == TouchPhase::Cancelled) pressedButton.stop();
        });
    }
    bindClick(panel, mailButton, {this, &mainlayer::clickMail});
    bindQuietClick(panel, portraitButton, [this](Ref* sender) { userInfoShow(sender); });

    // A button is dark while its feature is locked. `newFuncCallBack` lights it up when the new feature has
    // been announced.
    auto darken = [this](const char* name) {
        if (auto* button = find<Widget>(panel.get(), name)) button->setBright(false);
    };
    auto* game = CGameData::getInstance();
    const int level = game->myMaster->lv;
    if (level < game->openCharactorLv || game->isThisFlagNowClose("zhujue")) darken(heroButton);
    if (level < game->openTaskLv || game->isThisFlagNowClose("task")) darken(taskButton);
}

// --- Buttons

void mainlayer::BtnCallBack(Ref* sender) {
    if (isIgnoringClicks) return;
    ignoreClicksBriefly();
    playClick();
    auto* game = CGameData::getInstance();
    auto* scenes = SceneManager::getInctanse();
    // Reset the step for the guide of the next screen. The hub's own guides have only one step.
    if (!game->guideFlags.empty()) MaskLayer::getInstance()->guideStep = 0;
    switch (static_cast<Node*>(sender)->getTag()) {
        case Hero:
            if (!tellIfTooLow(game->openCharactorLv)) openWithGuide(Stage::Profile, "charactor");
            break;
        case Cards: openWithGuide(Stage::Handbook, "cards"); break;
        case Tasks:
            if (tellIfTooLow(game->openTaskLv)) break;
            enableGuide("task");
            RequestData::getInstance()->send_taskInfo();
            break;
        case Packs:
            // The guide has darkened everything except this button.
            if (isGuideUnfinished("gacha")) MaskLayer::getInstance()->DetachMaskLayer();
            openWithGuide(Stage::CardDraw, "gacha");
            break;
        case Coins: openShop(ShopTab::Gold); break;
        case Diamonds:
        case Shop: openShop(ShopTab::Diamonds); break;
        case Stamina: buyStamina(); break;
        case Chat: addChild(ChatLayer::create(), popupZ); break;
        case Settings: openSettings(); break;
        case Events: scenes->RunScece(Stage::Activities); break;
        case Friends: CreateTIPLayer(textOf("key599")); break;  // "There is no list of friends yet. ..."
        case Chests: scenes->RunScece(Stage::LadderChests); break;
        default: break;
    }
}

void mainlayer::ignoreClicksBriefly() {
    isIgnoringClicks = true;
    callAfter(secondsBetweenClicks, [this] { isIgnoringClicks = false; });
}

// If the player's level is too low, shows a message.
bool mainlayer::tellIfTooLow(int openingLevel) {
    if (CGameData::getInstance()->myMaster->lv >= openingLevel) return false;
    CreateTIPLayer(format(textOf("key598"), openingLevel));  // "This opens at level %d."
    return true;
}

void mainlayer::openSettings() {
    const bool areSettingsOpen = SystemManager::getInstance()->settingsLayer != nullptr;
    if (!areSettingsOpen) addChild(SystemSettiing::create(), popupZ);
}

void mainlayer::buyStamina() {
    if (CGameData::getInstance()->staminaPricesLeft().empty())
        return CreateTIPLayer(textOf("key600"));  // "No more stamina for sale today."
    CreateTIPLayer("", {static_cast<UIBaseLayer*>(this), &UIBaseLayer::BuyStatima}, TIPLayer::BuyStamina,
                   nullptr);
}

void mainlayer::clickMail(Ref*) {
    addChild(MailLayer::create(), popupZ);
}

void mainlayer::updateSelf(float) {
    chest.update();
}
