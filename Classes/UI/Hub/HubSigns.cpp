// The parts of the hub that draw the player's attention to something. Red dots mark buttons with news. After
// a new level, one pop-up after the other announces the features that the level has unlocked. Then a guide
// points at the first thing that the player has not tried yet.
#include <algorithm>
#include <optional>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/Hub/NewFuncOpen.h"
#include "UI/Hub/mainlayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Widget.h"

namespace {

// To add a feature that opens at a certain level, add it to `features` here and in NewFuncOpen.cpp. It can
// also have a red dot (`redDots`), and a guide that points at its game mode (`pointers`) or makes its button
// pulse (`pulsingButtons`).

// Features that the player unlocks by reaching a level. Each has either a button or a place on the ring.
struct Feature {
    const char* name;
    const char* button = nullptr;
    std::optional<HubRing::Mode> mode = {};
};
constexpr Feature features[] = {{.name = "charactor", .button = "btn_ZJ"},
                                {.name = "task", .button = "btn_RW"},
                                {.name = "invade", .mode = HubRing::CityWar},
                                {.name = "arena_pve", .mode = HubRing::Arena},
                                {.name = "pvp", .mode = HubRing::Ladder}};

bool isFeature(const std::string& name) {
    return std::ranges::any_of(features, [&](const Feature& feature) { return feature.name == name; });
}

}  // namespace

// --- Red dots

namespace {

// The widgets that are red dots, and the features whose news they announce. The gifts have two dots, because
// two buttons lead to them.
constexpr const char* dotOfCityWar = "Image_R4";
constexpr std::pair<const char*, const char*> redDots[] = {
    {"Image_R0", "charactor"}, {"Image_R1", "task"},       {"Image_R2", "gacha"},      {"Image_R3", "cards"},
    {dotOfCityWar, "invade"},  {"Image_R5", "launchgift"}, {"Image_R6", "launchgift"}, {"Image_R7", "mail"}};

}  // namespace

void mainlayer::judgeRedDot(Ref*) {
    auto* game = CGameData::getInstance();
    const auto& news = game->myMaster->flags;
    for (const auto& [dot, feature] : redDots) {
        const bool isClosed = isFeature(feature) && game->isThisFlagNowClose(feature);
        setShown(panel, dot, !isClosed && std::ranges::count(news, feature) > 0);
    }
}

// --- Announcements of new features

// Announces the next feature that the player has unlocked since the login, or else shows the next guide.
void mainlayer::judgeNewFuncOpen() {
    auto* game = CGameData::getInstance();
    const auto* unlocked = std::ranges::find_if(
        features, [game](const Feature& feature) { return game->isThisFlagNewOpen(feature.name); });
    isAnnouncing = unlocked != std::end(features);
    if (!isAnnouncing) return showNextGuide();
    initMidShow();  // the ring is visible behind the pop-up
    addChild(NewFuncOpen::create(unlocked->name), popupZ);
}

// Called when the player has seen the announcement of a feature.
void mainlayer::newFuncCallBack(Ref* object) {
    const auto* name = dynamic_cast<TextObject*>(object);
    if (!name) return;
    const auto* feature = std::ranges::find(features, name->getText(), &Feature::name);
    if (feature == std::end(features)) return;
    if (feature->mode) newMode = feature->mode;
    if (feature->button) {
        if (auto* button = find<Widget>(panel.get(), feature->button)) button->setBright(true);
    }
    judgeRedDot(nullptr);
    judgeNewFuncOpen();
}

// --- Guides

namespace {

// The guides that start in the hub, and the game mode at which each one points. The guide "gacha" has no mode
// and points at the button of the card packs.
struct Pointer {
    const char* guide;
    std::optional<HubRing::Mode> mode;
};
constexpr Pointer pointers[] = {{"gacha", {}},
                                {"conquer", HubRing::Conquest},
                                {"pvp", HubRing::Ladder},
                                {"city", HubRing::Conquest},
                                {"opencity", HubRing::Conquest},
                                {"arena_pve", HubRing::Arena},
                                {"arena_pvp", HubRing::Arena},
                                {"invade", HubRing::CityWar}};

// These guides start with a button that is not on the ring. While the flag of a guide has the value
// `buttonPulses`, its button pulses.
constexpr int buttonPulses = 2;
constexpr std::pair<const char*, const char*> pulsingButtons[] = {
    {"charactor", "btn_ZJ"}, {"cards", "btn_TJ"}, {"task", "btn_RW"}};
constexpr int pulseTag = 1;

constexpr int pointerZ = 100;  // below the pop-ups, so that an open one can still be closed
constexpr float pointerDelay = 0.9f;
constexpr Vec2 ringFront{667, 390};
constexpr Rect ringFrontArea{442, 165, 450, 450};
constexpr const char* ringFrontShape = "btn_normal_tianti.png";  // the mask leaves this shape bright

// A mode that has just been unlocked stays in front of the ring. Only the guide to a new city may turn the
// ring away from it.
bool mayPoint(const Pointer& pointer, std::optional<int> newMode) {
    const bool turnsRingAway = newMode && pointer.mode && *newMode != *pointer.mode;
    return !turnsRingAway || pointer.guide == std::string_view("city");
}

// Returns the first guide that can point at something now, or null. The guide to the ladder comes last, after
// all others have finished.
const Pointer* nextPointer(std::optional<int> newMode) {
    const Pointer* guideToLadder = nullptr;
    for (const newBieMap& flag : CGameData::getInstance()->guideFlags) {
        const auto* pointer = std::ranges::find(pointers, flag.name, &Pointer::guide);
        const bool isFinished = flag.value <= 0;
        if (isFinished || pointer == std::end(pointers) || !mayPoint(*pointer, newMode)) continue;
        if (pointer->mode != HubRing::Ladder) return pointer;
        guideToLadder = pointer;
    }
    return guideToLadder;
}

}  // namespace

// Called when the server names another guide while the hub is open.
void mainlayer::newGuides(Ref*) {
    if (!isAnnouncing) showNextGuide();
}

void mainlayer::showNextGuide() {
    checkNewBie();  // first, because it chooses the mode that `initMidShow` puts in front
    initMidShow();
}

// Points the guide's hand at the way to the next guide's screen. If that is a mode on the ring, stores it in
// `hubPageIndex`.
void mainlayer::checkNewBie() {
    int& frontMode = CGameData::getInstance()->hubPageIndex;
    if (newMode) frontMode = *newMode;
    const Pointer* next = nextPointer(newMode);
    if (!next) return pulseGuidedButtons();
    if (!next->mode) return pointAtPacks();
    frontMode = *next->mode;
    pointAtFront();
    // If the ladder is next, no other guide can point at anything now, so the remaining guides pulse.
    if (next->mode == HubRing::Ladder) pulseGuidedButtons();
}

// Fills the ring, with the mode in `hubPageIndex` in front.
void mainlayer::initMidShow() {
    ring.fill(CGameData::getInstance()->hubPageIndex);
    // `fill` may have moved the city war to another image of the ring, so its red dot moves there, too.
    const RefPtr<Node> dot = find(panel.get(), dotOfCityWar);
    Node* war = ring.imageOf(HubRing::CityWar);
    if (!dot || !war) return;
    dot->removeFromParent();
    war->addChild(dot.get(), 1);
}

void mainlayer::pulseGuidedButtons() {
    for (const newBieMap& flag : CGameData::getInstance()->guideFlags) {
        if (flag.value != buttonPulses) continue;
        for (const auto& [guide, button] : pulsingButtons) {
            if (flag.name == guide) pulse(button);
        }
    }
}

void mainlayer::pulse(const char* name) {
    Node* button = find(panel.get(), name);
    if (!button) return;
    button->stopActionByTag(pulseTag);  // the button may already pulse for an earlier guide
    auto* pulsing = forever(sequence(scaleTo(1, 1.1f), scaleTo(1, 1.f)));
    pulsing->setTag(pulseTag);
    button->runAction(pulsing);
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
    isGuidePointing = true;
    runAction(
        sequence(wait(pointerDelay), call([this] { pointAt(ringFrontShape, ringFront, ringFrontArea); })));
}

// Darkens the hub except for this shape, and only allows taps in this area.
void mainlayer::pointAt(const char* brightShape, Vec2 place, Rect area) {
    auto* mask = MaskLayer::getInstance();
    Sprite* shape = Sprite::create(brightShape);
    shape->setPosition(place);
    mask->AttachMaskLayer(this);
    mask->SetMaskLayerZorder(pointerZ);
    mask->AttachClickHand(place);
    mask->highlights.clear();
    mask->highlights.pushBack(shape);
    mask->setCanClick(true);
    mask->SetTouchArea({}, area, true);
}
