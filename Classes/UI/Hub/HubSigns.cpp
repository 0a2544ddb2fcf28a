// The parts of the hub that draw the player's attention to something: red dots, announcements of new
// features, guides and countdowns.
#include <algorithm>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/Hub/NewFuncOpen.h"
#include "UI/Hub/mainlayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timeline.h"

namespace {

// The features whose buttons can show a red dot. Dot 0 is the widget "Image_R0", and so on. Two buttons lead
// to the gifts.
constexpr const char* redDots[] = {"charactor", "task",       "gacha",      "cards",
                                   "invade",    "launchgift", "launchgift", "mail"};

// Features that the player unlocks by reaching a level. The layout has a widget with the tag of each feature.
// For features on the ring, it is some other widget, which only has to exist.
struct Feature {
    const char* name;
    int tag;
    int function = -1;  // on the ring; -1 if the feature has a button of its own
};
constexpr Feature features[] = {{"charactor", HubTag::Hero},
                                {"task", HubTag::Tasks},
                                {"invade", 4, HubRing::CityWar},
                                {"arena_pve", 12, HubRing::Arena},
                                {"pvp", 13, HubRing::Ladder}};

// The guides that start in the hub, and where they point: at the button of the card packs or at a function of
// the ring.
struct Pointer {
    static constexpr int packs = -1;
    const char* guide;
    int target;
};
constexpr Pointer pointers[] = {{"gacha", Pointer::packs},       {"conquer", HubRing::Conquest},
                                {"pvp", HubRing::Ladder},        {"city", HubRing::Conquest},
                                {"opencity", HubRing::Conquest}, {"arena_pve", HubRing::Arena},
                                {"arena_pvp", HubRing::Arena},   {"invade", HubRing::CityWar}};

constexpr int onlyPulses = 2;  // the value of guides that only let a button pulse
constexpr int pointerZ = 100;  // below the pop-ups, so that an open one can still be closed
constexpr float pointerDelay = 0.9f;
constexpr float staminaWidth = 86;
constexpr float chestShift = 0.26f;  // of the shining chest, so that its middle stays in place
constexpr CountdownKeys chestCountdown{
    .days = nullptr, .hours = "key603", .minutes = "key602", .seconds = "key604"};
constexpr Vec2 ringFront{667, 390};
constexpr Rect ringFrontArea{442, 165, 450, 450};

bool isFeature(const std::string& name) {
    return std::ranges::any_of(features, [&](const Feature& feature) { return feature.name == name; });
}

Node* childWithTag(Node* panel, int tag) {
    const auto& children = panel->getChildren();
    const auto child = std::ranges::find(children, tag, [](const Node* node) { return node->getTag(); });
    return child == children.end() ? nullptr : *child;
}

// Returns the first guide that is waiting. The guide to the ladder comes after all others.
const Pointer* nextPointer(int newFunction) {
    const Pointer* ladder = nullptr;
    for (const newBieMap& flag : CGameData::getInstance()->guideFlags) {
        const auto* pointer = std::ranges::find(pointers, flag.name, &Pointer::guide);
        if (flag.value <= 0 || pointer == std::end(pointers)) continue;
        if (pointer->target == Pointer::packs) return pointer;
        // A function that has just been unlocked stays in front, unless there is a guide to a new city.
        const bool isElsewhere = newFunction >= 0 && newFunction != pointer->target;
        if (isElsewhere && flag.name != "city") continue;
        if (pointer->target != HubRing::Ladder) return pointer;
        ladder = pointer;
    }
    return ladder;
}

std::string pictureOf(const ChestData& chest, bool isFirst) {
    if (isFirst) return "icon_tiantibaoxiang01.png";
    const bool isKnown = chest.quality.size() == 1 && chest.quality[0] >= 'a' && chest.quality[0] <= 'c';
    return format("icon_tiantibaoxiang0%d.png", isKnown ? chest.quality[0] - 'a' + 2 : 5);
}

}  // namespace

void mainlayer::judgeRedDot(Ref*) {
    auto* game = CGameData::getInstance();
    const auto& waiting = game->myMaster->flags;
    for (size_t i = 0; i < std::size(redDots); ++i) {
        const std::string name = redDots[i];
        const bool isClosed = isFeature(name) && game->isThisFlagNowClose(name);
        setShown(panel, format("Image_R%d", i), !isClosed && std::ranges::count(waiting, name) > 0);
    }
}

// --- Announcements of new features

void mainlayer::judgeNewFuncOpen() {
    for (const Feature& feature : features) {
        if (!childWithTag(panel, feature.tag)) continue;
        if (!CGameData::getInstance()->isThisFlagNewOpen(feature.name)) continue;
        initMidShow();  // the ring is visible behind the pop-up
        addChild(NewFuncOpen::create(feature.name), popupZ);
        isAnnouncing = true;
        return;
    }
    isAnnouncing = false;
    checkNewBie();
    initMidShow();
}

void mainlayer::newFuncCallBack(Ref* object) {
    const auto* name = dynamic_cast<TextObject*>(object);
    if (!name) return;
    for (const Feature& feature : features) {
        if (name->getText() != feature.name) continue;
        if (feature.function >= 0) newFunction = feature.function;
        if (auto* widget = dynamic_cast<Widget*>(childWithTag(panel, feature.tag))) widget->setBright(true);
        judgeRedDot(nullptr);
        judgeNewFuncOpen();
        return;
    }
}

void mainlayer::initMidShow() {
    ring.fill(CGameData::getInstance()->hubPageIndex);
    // The red dot of the city war moves with its picture on the ring.
    const RefPtr<Node> dot = find(panel.get(), "Image_R4");
    Node* war = ring.imageOf(HubRing::CityWar);
    if (!dot || !war) return;
    dot->removeFromParent();
    war->addChild(dot.get(), 1);
}

// --- Guides

// Points at the next guide's screen. The server may name this guide when the hub is already open.
void mainlayer::newGuides(Ref*) {
    if (isAnnouncing) return;
    checkNewBie();
    initMidShow();
}

// Chooses the function in front of the ring and points at the next guide's screen. `initMidShow` then fills
// the ring.
void mainlayer::checkNewBie() {
    auto* game = CGameData::getInstance();
    if (newFunction >= 0) game->hubPageIndex = newFunction;
    const Pointer* next = nextPointer(newFunction);
    if (next && next->target == Pointer::packs) return pointAtPacks();
    if (next) {
        game->hubPageIndex = next->target;
        pointAtFront();
        if (next->target != HubRing::Ladder) return;
    }
    for (const newBieMap& flag : game->guideFlags) {
        if (flag.value != onlyPulses) continue;
        if (flag.name == "charactor") pulse("btn_ZJ");
        if (flag.name == "cards") pulse("btn_TJ");
        if (flag.name == "task") pulse("btn_RW");
    }
}

void mainlayer::pulse(const char* name) {
    Node* button = find(panel.get(), name);
    if (button) button->runAction(forever(sequence(scaleTo(1, 1.1f), scaleTo(1, 1.f))));
}

void mainlayer::pointAtPacks() {
    runAction(sequence(wait(pointerDelay), call([this] {
                           Node* button = find(panel.get(), "btn_CK");
                           if (!button) return;
                           pulse("btn_CK");
                           pointAt("btn_normal_chouka.png", button->getPosition(), button->getBoundingBox());
                       })));
}

void mainlayer::pointAtFront() {
    isPointing = true;
    runAction(sequence(wait(pointerDelay),
                       call([this] { pointAt("btn_normal_tianti.png", ringFront, ringFrontArea); })));
}

void mainlayer::pointAt(const char* picture, Vec2 place, Rect area) {
    auto* mask = MaskLayer::getInstance();
    Sprite* shape = Sprite::create(picture);
    shape->setPosition(place);
    mask->AttachMaskLayer(this);
    mask->SetMaskLayerZorder(pointerZ);
    mask->AttachClickHand(place);
    mask->highlights.clear();
    mask->highlights.pushBack(shape);
    mask->setCanClick(true);
    mask->SetTouchArea({}, area, true);
}

// --- Countdowns

void mainlayer::updateStamina(float) {
    const Master* player = CGameData::getInstance()->myMaster;
    const int now = player->stamina + CGameData::getInstance()->getNowStaminaRev();
    if (staminaText) staminaText->setString(format("%d/%d", now, player->maxStamina));
    fitText(staminaText, staminaWidth);
    showStaminaTimes();
}

// Shows the first ladder chest that is ready, or else the one that will be ready next.
void mainlayer::updateSelf(float) {
    auto& chests = CGameData::getInstance()->chestList;
    for (ChestData& chest : chests) {
        if (chest.status == ChestStatus::Counting && secondsUntil(chest.canGetTime) == 0)
            chest.status = ChestStatus::Ready;
    }
    const auto ready = std::ranges::find(chests, int{ChestStatus::Ready}, &ChestData::status);
    if (ready != chests.end()) return showReadyChest(*ready, ready == chests.begin());
    const ChestData* next = nullptr;
    for (const ChestData& chest : chests) {
        if (chest.status == ChestStatus::Counting && (!next || chest.canGetTime < next->canGetTime))
            next = &chest;
    }
    if (next) showRunningChest(*next, next == chests.data());
}

void mainlayer::showRunningChest(const ChestData& chest, bool isFirst) {
    for (const char* part : {"Image_SJZ", "Image_SJBG", "Text_SJWB"}) setShown(panel, part, true);
    if (chestClock) chestClock->setVisible(true);
    setText(panel, "Text_SJWB", countdownWords(secondsUntil(chest.canGetTime), chestCountdown));
    if (auto* button = find<Button>(panel.get(), "btn_TTBX")) {
        button->loadTextureNormal(pictureOf(chest, isFirst));
        button->loadTexturePressed(pictureOf(chest, isFirst));
    }
}

void mainlayer::showReadyChest(const ChestData& chest, bool isFirst) {
    for (const char* part : {"Image_SJZ", "Image_SJBG", "Text_SJWB"}) setShown(panel, part, false);
    if (chestClock) chestClock->setVisible(false);
    auto* button = find<Button>(panel.get(), "btn_TTBX");
    if (!button) return;
    button->loadTextureNormal(pictureOf(chest, isFirst));
    button->loadTexturePressed(pictureOf(chest, isFirst));
    if (isChestShining) return;
    isChestShining = true;
    const Size size = button->getContentSize();
    button->setAnchorPoint({0.5f, 0.5f});
    button->setPosition(button->getPosition() + Vec2(size.width, size.height) * chestShift);
    // These frames of the hub's layout shake the chest and let its glow pulse.
    playLayout(button, "123.csb")->play(240, 440, true);
    if (Node* glow = find(panel.get(), "Image_TTGbg")) playLayout(glow, "123.csb")->play(241, 440, true);
}
