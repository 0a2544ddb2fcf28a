// The guides in the hub. A guide points to the next thing that the player should try: a game mode on the ring
// or the button for the card packs. Other buttons only pulse.
#include <algorithm>
#include <optional>
#include <string_view>

#include "Parse/CGameData.h"
#include "UI/Hub/mainlayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"

namespace {

// The guides that start in the hub, and the game mode at which each one points. The guide "gacha" has no mode
// and points at the button of the card packs.
struct Signpost {
    const char* guide;
    std::optional<HubRing::Mode> mode;
};
constexpr Signpost signposts[] = {{"gacha", {}},
                                  {"conquer", HubRing::Conquest},
                                  {"pvp", HubRing::Ladder},
                                  {"city", HubRing::Conquest},
                                  {"opencity", HubRing::Conquest},
                                  {"arena_pve", HubRing::Arena},
                                  {"arena_pvp", HubRing::Arena},
                                  {"invade", HubRing::CityWar}};

// The guides that start with a button outside the ring. The button pulses while the guide's flag has the
// value `buttonPulses`.
constexpr int buttonPulses = 2;
constexpr std::pair<const char*, const char*> pulsingButtons[] = {
    {"charactor", "btn_ZJ"}, {"cards", "btn_TJ"}, {"task", "btn_RW"}};
constexpr int pulseTag = 1;

constexpr int maskZ = 100;  // below the pop-ups, so that the player can still close them
constexpr float secondsUntilPointing = 0.9f;
constexpr Vec2 ringFront{667, 390};
constexpr Rect ringFrontArea{442, 165, 450, 450};
constexpr const char* ringFrontShape = "btn_normal_tianti.png";  // the mask leaves this shape bright

// A mode that has just been unlocked stays in front of the ring. Only the guide to a new city may turn the
// ring away from it.
bool mayPoint(const Signpost& signpost, std::optional<int> newMode) {
    const bool turnsRingAway = newMode && signpost.mode && *newMode != *signpost.mode;
    return !turnsRingAway || signpost.guide == std::string_view("city");
}

// Returns the first guide that can point at something now, or null. The guide to the ladder comes last.
const Signpost* nextSignpost(std::optional<int> newMode) {
    const Signpost* guideToLadder = nullptr;
    for (const newBieMap& flag : CGameData::getInstance()->guideFlags) {
        const auto* signpost = std::ranges::find(signposts, flag.name, &Signpost::guide);
        const bool isFinished = flag.value <= 0;
        if (isFinished || signpost == std::end(signposts) || !mayPoint(*signpost, newMode)) continue;
        if (signpost->mode != HubRing::Ladder) return signpost;
        guideToLadder = signpost;
    }
    return guideToLadder;
}

}  // namespace

// Called when the server names another guide while the hub is open.
void mainlayer::newGuides(Ref*) {
    if (!isAnnouncing) showNextGuide();
}

void mainlayer::showNextGuide() {
    checkNewBie();  // chooses the mode that `initMidShow` puts in front
    initMidShow();
}

// Points a hand at the button or the game mode where the next guide starts, and stores this mode in
// `hubPageIndex`.
void mainlayer::checkNewBie() {
    int& frontMode = CGameData::getInstance()->hubPageIndex;
    if (newMode) frontMode = *newMode;
    const Signpost* next = nextSignpost(newMode);
    if (!next) return pulseGuidedButtons();
    if (!next->mode) return pointAtPacks();
    frontMode = *next->mode;
    pointAtFront();
    // The guide to the ladder comes last, so the buttons of the remaining guides may pulse at the same time.
    if (next->mode == HubRing::Ladder) pulseGuidedButtons();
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
    callAfter(secondsUntilPointing, [this] {
        Node* button = find(panel.get(), "btn_CK");
        if (!button) return;
        pulse("btn_CK");
        pointAt("btn_normal_chouka.png", button->getPosition(), button->getBoundingBox());
    });
}

void mainlayer::pointAtFront() {
    isGuidePointing = true;
    callAfter(secondsUntilPointing, [this] { pointAt(ringFrontShape, ringFront, ringFrontArea); });
}

// Darkens the hub except for this shape, and only allows taps in this area.
void mainlayer::pointAt(const char* brightShape, Vec2 place, Rect area) {
    auto* mask = MaskLayer::getInstance();
    Sprite* shape = Sprite::create(brightShape);
    shape->setPosition(place);
    mask->AttachMaskLayer(this);
    mask->SetMaskLayerZorder(maskZ);
    mask->AttachClickHand(place);
    mask->highlights.clear();
    mask->highlights.pushBack(shape);
    mask->setCanClick(true);
    mask->SetTouchArea({}, area, /*eat=*/true);
}
